// Turns the items of a draw list - plates, pictures and letters - into triangles for the interface shaders. Clipping is
// done here, so that nothing interrupts the batch.
#pragma once

#include <span>
#include <vector>

#include "engine/draw/atlas.h"
#include "engine/text/typesetter.h"
#include "engine/ui/draw_list.h"

namespace engine {

struct Corner {
  Vec2 at, local;
  float shape[4], art[3];
  uint32_t top, bottom, kind;
};

// The lowest byte of a corner's kind, beside those of Stuff.
namespace CornerKind {
inline constexpr uint32_t Glyph = 5, Art = 6, Kept = 7, KeptExactly = 8, Plain = 9;
}

uint32_t Bytes(Color color);
inline float Content(const Box& b) { return b.Empty() ? 0 : b.Size().x * b.Size().y; }
Box Around(const Box& a, const Box& b);

// Writes the quads of one item.
class ItemPen {
 public:
  ItemPen(std::vector<Corner>& out, const DrawItem& item) : scale(item.place.right.Length()), out(out), item(item) {}

  struct Style {
    float shape[4];
    uint32_t top, bottom, kind;
    float layer = 0;
  };
  // A box in the rectangle's space; local runs over `half` pixels on both sides of its middle, y down. Of the whole
  // box, only a part may be drawn.
  void Quad(const Box& box, Vec2 half, const Box& art, const Style& style, float slant = 0,
            const Box& drawn = {{0, 0}, {1, 1}});

  const float scale;  // pixels to a unit of the rectangle
  bool grey = false;

 private:
  void Fill(std::vector<Corner> polygon);
  void Fan(std::span<const Corner> polygon);

  std::vector<Corner>& out;
  const DrawItem& item;
};

class ItemPainter {
 public:
  ItemPainter(Typesetter& typesetter, Atlas& atlas) : typesetter(typesetter), atlas(atlas) {}
  void Add(std::vector<Corner>& corners, const DrawItem& item);

 private:
  void AddImage(ItemPen& pen, const DrawItem& item);
  void AddPlate(ItemPen& pen, const DrawItem& item, const Plate& plate);
  void AddLabel(ItemPen& pen, const DrawItem& item);

  Typesetter& typesetter;
  Atlas& atlas;
};

}  // namespace engine
