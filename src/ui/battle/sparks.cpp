#include "ui/battle/sparks.h"

#include <cmath>
#include <numbers>

#include "core/random.h"
#include "engine/ui/motions.h"
#include "ui/kit/parts.h"

using namespace kit;

void ShowPlaySparks(Rect& over, Vec2 screen, Rarity rarity) {
  static const Color colors[] = {Rgb(0xFFE9C4), Rgb(0xFFB27A), Rgb(0xBFDCFF), Rgb(0xFFCE52), Rgb(0xD3A6FF)};
  constexpr int Count = 14;
  constexpr double Seconds = 0.55;
  static core::Random chance;
  const PictureRef spark =
      MakePlate(Glow(Rgb(0xFFFFFF, 0.7f), 8, 8) + Piece(Stuff::Paper, Colors::White, Colors::White, {7, 0}, 2));
  const Color color = colors[std::min(size_t(rarity), std::size(colors) - 1)];
  const Ref<Rect> shower = over.Make([&](Site at) -> Ref<Rect> { return at.Add("Sparks", Middle({}, {})); });
  shower->SetScreenPosition(screen);
  for (int i = 0; i < Count; ++i) {
    const float way = (float(i) + chance.Real(0, 1)) / Count * 2 * std::numbers::pi_v<float>;
    const Vec2 to = Vec2{std::cos(way), std::sin(way) + 0.35f} * chance.Real(70, 150);
    const float size = chance.Real(16, 30);
    shower->Make([&](Site at) {
      auto one = AddPlate(at, Middle(to * 0.3f, {size, size}), spark);
      one->color = color;
      one->Play(MoveTo(one->rect, to, Seconds).Eased(Ease::OutCubic).With(ScaleTo(one->rect, 0, Seconds)).RealTime());
    });
  }
  shower->DestroyAfter(Seconds + 0.1);
}
