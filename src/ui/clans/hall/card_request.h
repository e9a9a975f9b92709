// The player asks his clan for copies of one of his cards.
#pragma once

#include "ui/kit/popup.h"

void AskForCards(Engine& engine);  // or says how long he has to wait
