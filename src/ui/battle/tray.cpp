#include "ui/battle/tray.h"

void Tray::WhenCreated() {
  for (size_t i = 0; i < faces.size(); ++i) faces[i]->alpha = i == 0, faces[i]->touchable = i == 0;
}

void Tray::Show(Face face) {
  if (face == shown) return;
  constexpr double Seconds = 0.16;
  constexpr float Sunk = -40;
  for (const Face one : {shown, face}) {
    const Ref<Fade>& look = faces[size_t(one)];
    const bool comes = one == face;
    look->touchable = comes;
    moving[size_t(one)].Kill();
    moving[size_t(one)] = Play(FadeTo(look, comes, Seconds)
                                   .With(MoveYTo(look->rect, comes ? 0 : Sunk, Seconds).Eased(Ease::OutCubic))
                                   .RealTime());
  }
  shown = face;
}

void Tray::SetOver(bool over) { putBack->color = over ? Color{1.5f, 1.3f, 1.2f, 1} : Colors::White; }
