// Makes web and mail addresses in a text clickable. Use it for our own and the server's texts, never for what players
// write.
//
//   AddLinkedText(popup, place, "Questions? Write to help@skarnfall.example.", Lines(Words(26)));
#pragma once

#include "engine/ui/label.h"
#include "engine/ui/pointer.h"
#include "ui/kit/parts.h"

// Opens the link that is tapped on its label. AddLinkedText adds it.
class OpenHyperlinks final : public Widget, public IPressable {
  void Tapped(const Touch& touch) override;
};

Built<Label> AddLinkedText(Site at, const Placement& placement, std::string_view text, const TextStyle& style);
