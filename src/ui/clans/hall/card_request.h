// Requests copies of one of the player's cards from the clan.
#pragma once

#include "ui/kit/popup.h"

void AskForCards(Engine& engine);  // or shows how long the player must wait
