/*
 * ItemPainter::Add sends an item to AddImage or AddLabel, and AddImage passes plates on to
 * AddPlate. They all break their item down into boxes for ItemPen::Quad, which places the corners,
 * clips them and appends separate triangles to the shared list, in drawing order. Boxes are in the
 * rectangle's units with y up, while half sizes, corner radii and bevels are in pixels; the pen's
 * scale converts between them. Each corner carries everything the shader needs, so plates,
 * pictures and letters can share a batch.
 */
#include "engine/draw/item_painter.h"

#include <algorithm>
#include <cmath>

#include "engine/ui/label.h"

namespace engine {
namespace {

// A flag above the other parts of `kind`: the lowest byte says what is drawn, bit 8 marks cut
// corners, and the top byte holds the version of an atlas spot.
constexpr uint32_t Grey = 1 << 16;

Corner Between(const Corner& a, const Corner& b, float t) {
  // Shape, colours, kind and layer are equal at all corners of a quad, so they can be copied from
  // either end.
  Corner c = a;
  c.at = Mix(a.at, b.at, t), c.local = Mix(a.local, b.local, t);
  for (int i = 0; i < 2; ++i) c.art[i] = Mix(a.art[i], b.art[i], t);
  return c;
}

// Clips a polygon to the side where `distance` is not negative.
template <class Distance>
void Cut(std::vector<Corner>& polygon, Distance distance) {
  std::vector<Corner> out;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Corner &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
    const float da = distance(a), db = distance(b);
    if (da >= 0) out.push_back(a);
    // The edge crosses the border here. With distances 3 and -1 the new corner lies at 3 / 4 of
    // the way from a to b. The signs differ, so the divisor is never zero.
    if ((da >= 0) != (db >= 0)) out.push_back(Between(a, b, da / (da - db)));
  }
  polygon = std::move(out);
}

}  // namespace

uint32_t Bytes(Color c) {
  // Red is in the lowest byte. Clamping keeps a channel above 1 from spilling into the next one;
  // 0.5 becomes 128.
  const auto byte = [](float v) { return uint32_t(Clamp(v, 0, 1) * 255 + 0.5f); };
  return byte(c.r) | byte(c.g) << 8 | byte(c.b) << 16 | byte(c.a) << 24;
}

Box Around(const Box& a, const Box& b) {
  return {{std::min(a.min.x, b.min.x), std::min(a.min.y, b.min.y)},
          {std::max(a.max.x, b.max.x), std::max(a.max.y, b.max.y)}};
}

// ---- ItemPen

void ItemPen::Quad(const Box& box, Vec2 half, const Box& art, const Style& style, float slant, const Box& drawn) {
  constexpr Vec2 Ends[] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
  Corner corners[4];
  for (int i = 0; i < 4; ++i) {
    // Position, local coordinates and art all follow from the same fraction of the whole box, so a
    // part drawn alone looks exactly as it would within the whole.
    const Vec2 part = drawn.At(Ends[i]), p = box.At(part);
    Corner& c = corners[i];
    // The slant shifts a point in proportion to its height above the box's lower edge, which
    // itself stays in place.
    c.at = item.place * (p + Vec2{slant * (p.y - box.min.y), 0});
    c.local = {(part.x * 2 - 1) * half.x, (1 - part.y * 2) * half.y};
    std::copy_n(style.shape, 4, c.shape);
    c.art[0] = Mix(art.min.x, art.max.x, part.x), c.art[1] = Mix(art.max.y, art.min.y, part.y), c.art[2] = style.layer;
    c.top = style.top, c.bottom = style.bottom, c.kind = style.kind | (grey ? Grey : 0);
  }
  Box bounds{corners[0].at, corners[0].at};
  for (const Corner& c : corners) bounds = Around(bounds, {c.at, c.at});
  const Box& clip = item.clip;
  const Box seen = clip.Overlap(bounds);
  if (seen.Empty()) return;
  const bool filled = !item.image || item.image->fill >= 1 || item.image->fillKind == Image::Fill::Whole;
  // Most work ends here if the box lies wholly within the clip and needs no partial fill.
  if (seen == bounds && filled) return Fan(corners);
  std::vector<Corner> polygon(corners, corners + 4);
  // The clip is upright in the target's space, so these cuts use the placed corners. The bounds of
  // a rotated box can touch the clip when the box itself does not; the cuts then leave nothing to
  // draw.
  if (bounds.min.x < clip.min.x) Cut(polygon, [&](const Corner& c) { return c.at.x - clip.min.x; });
  if (bounds.max.x > clip.max.x) Cut(polygon, [&](const Corner& c) { return clip.max.x - c.at.x; });
  if (bounds.min.y < clip.min.y) Cut(polygon, [&](const Corner& c) { return c.at.y - clip.min.y; });
  if (bounds.max.y > clip.max.y) Cut(polygon, [&](const Corner& c) { return clip.max.y - c.at.y; });
  filled ? Fan(polygon) : Fill(std::move(polygon));
}

// Clips the polygon to the image's fill.
void ItemPen::Fill(std::vector<Corner> polygon) {
  // Measured over the item's whole area and not the quad, so that all pieces of a plate are cut at
  // the same line. The inverse makes the cut follow a rotated item.
  const auto inside = [&](const Corner& c) {  // from 0 to 1 within the rectangle
    return (item.place.Inverse(c.at) - item.area.min) / item.area.Size();
  };
  const float fill = std::max(item.image->fill, 0.0f);
  switch (item.image->fillKind) {
    case Image::Fill::FromLeft:
      Cut(polygon, [&](const Corner& c) { return fill - inside(c).x; });
      break;
    case Image::Fill::FromRight:
      Cut(polygon, [&](const Corner& c) { return inside(c).x - 1 + fill; });
      break;
    case Image::Fill::FromBottom:
      Cut(polygon, [&](const Corner& c) { return fill - inside(c).y; });
      break;
    case Image::Fill::FromTop:
      Cut(polygon, [&](const Corner& c) { return inside(c).y - 1 + fill; });
      break;
    default: {  // clockwise from the top, one quadrant at a time
      for (int quarter = 0; quarter < 4; ++quarter) {
        // A fill of 0.6 gives 2.4 quarters: two whole ones and 36 degrees of the third. Each slice
        // stays within 90 degrees because two straight cuts cannot describe a wedge of more than
        // 180.
        const float part = Clamp(fill * 4 - float(quarter), 0, 1);
        if (part <= 0) break;
        const float from = Radians(90 * float(quarter)), to = from + Radians(90 * part);
        std::vector<Corner> slice = polygon;
        // Keeps what lies clockwise of the angle for sign 1, and what lies before it for -1. At
        // angle 0 with sign 1 that is the right half. Angles are measured in the unit square, so
        // an eighth reaches the corner even of an oblong item.
        const auto side = [&](float angle, float sign) {
          Cut(slice, [&](const Corner& c) {
            const Vec2 p = inside(c) - Vec2{0.5f, 0.5f};
            return sign * (p.x * std::cos(angle) - p.y * std::sin(angle));
          });
        };
        side(from, 1), side(to, -1);
        Fan(slice);
      }
      return;
    }
  }
  Fan(polygon);
}

// Needs a convex polygon, which cutting by straight lines preserves. Four corners give two
// triangles; fewer than three give none.
void ItemPen::Fan(std::span<const Corner> polygon) {
  for (size_t i = 2; i < polygon.size(); ++i) out.insert(out.end(), {polygon[0], polygon[i - 1], polygon[i]});
}

// ---- ItemPainter

void ItemPainter::Add(std::vector<Corner>& corners, const DrawItem& item) {
  if ((!item.image && !item.label) || item.alpha <= 0) return;
  ItemPen pen(corners, item);
  // AddPlate divides by the scale, so an item shrunk to nothing must stop here.
  if (pen.scale <= 0) return;
  item.image ? AddImage(pen, item) : AddLabel(pen, item);
}

void ItemPainter::AddImage(ItemPen& pen, const DrawItem& item) {
  const Image& image = *item.image;
  const Color color = image.color.WithAlpha(image.color.a * item.alpha);
  if (color.a <= 0) return;
  pen.grey = image.material == "grey";
  const auto quad = [&](const Box& box, const Box& art, uint32_t kind, float layer) {
    const Vec2 half = box.Size() * 0.5f * pen.scale;
    // The shape is a pixel larger than the quad on each side, so the quad does not reach the
    // shape's own edge.
    pen.Quad(box, half, art, {{half.x + 1, half.y + 1, 0, 0}, Bytes(color), Bytes(color), kind, layer});
  };
  if (!image.picture) {
    const bool upright = item.place.right.y == 0 && !pen.grey;
    return quad(item.area, {}, upright ? CornerKind::Plain : 0, 0);
  }
  // Plates are drawn from their pieces, so this must come before the atlas is asked for a spot.
  if (const auto* plate = dynamic_cast<const Plate*>(image.picture.get())) return AddPlate(pen, item, *plate);
  const Atlas::Spot spot = atlas.SpotOf(image.picture);
  if (spot.art.Empty()) return;
  Box area = item.area;
  if (image.keepAspect && image.picture->size.y > 0) {
    // The smaller ratio makes the picture fit: 50 x 50 in a room of 200 x 100 is doubled to 100 x
    // 100 and centred.
    const Vec2 room = area.Size(),
               size = image.picture->size * std::min(room.x / image.picture->size.x, room.y / image.picture->size.y);
    area = {area.Center() - size * 0.5f, area.Center() + size * 0.5f};
  }
  if (!area.Empty()) quad(area, spot.art, CornerKind::Art | uint32_t(spot.version) << 24, spot.layer);
}

void ItemPainter::AddPlate(ItemPen& pen, const DrawItem& item, const Plate& plate) {
  const Color tint = item.image->color.WithAlpha(item.image->color.a * item.alpha);
  const auto boxOf = [&](const PlatePiece& piece) {
    return Box{item.area.min + Vec2{piece.inset.left, piece.inset.bottom} + piece.shift,
               item.area.max - Vec2{piece.inset.right, piece.inset.top} + piece.shift};
  };
  // Skips parts that are hidden by the pieces above: most of a frame is hidden by its contents.
  const auto hiddenBy = [&](const PlatePiece& piece) {
    if (piece.stuff == Stuff::Shade || piece.top.a * tint.a < 1 || piece.bottom.a * tint.a < 1) return Box{};
    const Box box = boxOf(piece);
    const Vec2 half = box.Size() * 0.5f;
    // The opaque part is taken as a box that avoids the corners. On the diagonal, a round corner
    // reaches in by about 0.29 of its radius and a cut one by half its length. The extra 1.5
    // pixels keep clear of the soft edge.
    const float corner = std::min({piece.corner, half.x, half.y}),
                in = corner * (piece.cut ? 0.5f : 0.3f) + 1.5f / pen.scale;
    return Box{box.min + Vec2{in, in}, box.max - Vec2{in, in}};
  };
  for (size_t index = 0; index < plate.pieces.size(); ++index) {
    const PlatePiece& piece = plate.pieces[index];
    const Box box = boxOf(piece);
    if (box.Empty()) continue;
    Box hidden;
    // Later pieces lie above. Only the largest hidden box is used, as a single hole leaves four
    // simple strips.
    for (size_t above = index + 1; above < plate.pieces.size(); ++above)
      if (const Box hole = hiddenBy(plate.pieces[above]).Overlap(box); !hole.Empty() && Content(hole) > Content(hidden))
        hidden = hole;
    const Vec2 half = box.Size() * 0.5f * pen.scale;
    const float corner = std::min({piece.corner * pen.scale, half.x, half.y}), bevel = piece.bevel * pen.scale;
    const float room = piece.stuff == Stuff::Shade ? bevel : 1;  // soft edges extend beyond the box
    const Vec2 out = Vec2{room, room} / pen.scale;
    const Box wide{box.min - out, box.max + out};
    // The style keeps the true half size while the local coordinates run on to half + room, which
    // leaves space outside the edge for it to fade.
    const ItemPen::Style style{{half.x, half.y, corner, bevel},
                               Bytes(piece.top * tint),
                               Bytes(piece.bottom * tint),
                               uint32_t(piece.stuff) | uint32_t(piece.cut) << 8};
    const auto draw = [&](const Box& part) {
      if (!part.Empty()) pen.Quad(wide, half + Vec2{room, room}, {}, style, 0, part);
    };
    if (hidden.Empty()) {
      draw({{0, 0}, {1, 1}});
      continue;
    }
    const Box hole{(hidden.min - wide.min) / wide.Size(), (hidden.max - wide.min) / wide.Size()};
    // Full strips below and above the hole, then the sides between them. They do not overlap, so a
    // translucent piece is not blended twice.
    draw({{0, 0}, {1, hole.min.y}}), draw({{0, hole.max.y}, {1, 1}});
    draw({{0, hole.min.y}, {hole.min.x, hole.max.y}}), draw({{hole.max.x, hole.min.y}, {1, hole.max.y}});
  }
}

void ItemPainter::AddLabel(ItemPen& pen, const DrawItem& item) {
  const Label& label = *item.label;
  const std::vector<TextRun> runs = label.Runs();
  const auto text = typesetter.Set(runs, label, item.area.Size());
  constexpr float Edge = 0.47f;
  // A lower weight makes letters thicker. Each pass covers all signs before the next begins, so an
  // outline cannot cover a neighbouring letter.
  const auto pass = [&](Vec2 shift, float weight, const Color* color) {
    for (const SetText::Sign& sign : text->signs) {
      // An outline takes over the sign's alpha, so it fades together with its letter.
      Color ink = color ? color->WithAlpha(color->a * sign.color.a) : sign.color;
      ink.a *= item.alpha;
      const Vec2 at = item.area.min + shift * sign.size;
      const float own = weight - text->boldness - (sign.bold ? 0.045f : 0);
      pen.Quad({at + sign.box.min, at + sign.box.max}, {1, 1}, sign.art,
               {{1, 1, 0, std::max(own, 0.03f)}, Bytes(ink), Bytes(ink), CornerKind::Glyph}, sign.slant);
    }
  };
  if (label.outline > 0) {  // the outline, and a copy slightly below it as a shadow
    const float weight = std::max(Edge - label.outline / (2 * Fonts::Spread), 0.04f);
    pass({0, -label.outline * 0.9f}, weight, &label.outlineColor);
    pass({}, weight, &label.outlineColor);
  }
  pass({}, Edge, nullptr);
}

}  // namespace engine
