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

// Values of the lowest byte of a corner's kind, in addition to those of Stuff.
namespace CornerKind {
inline constexpr uint32_t Glyph = 5, Art = 6, Cached = 7, CachedExactly = 8, Plain = 9;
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
  // Adds a box in the rectangle's space. The shader's local coordinates run from -half to +half, y down. `drawn`
  // restricts it to a part of the box.
  void Quad(const Box& box, Vec2 half, const Box& art, const Style& style, float slant = 0,
            const Box& drawn = {{0, 0}, {1, 1}});

  const float scale;  // pixels per unit of the rectangle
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
