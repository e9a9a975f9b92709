// Animates a value that grows: the old value first, then what is added, then the new value.
#pragma once

#include "ui/kit/parts.h"

class GrowthRow final : public Widget {
 public:
  void Grow();

  // Made by the layout.
  Ref<Label> value, gain;
  std::string grown;

 private:
  void WhenCreated() override;
};

struct Growth {
  std::string token, title;  // without a title, the value takes its place
  std::string value, gain, grown;
};
Built<GrowthRow> AddGrowth(Site at, const Placement& placement, const Growth& growth);
