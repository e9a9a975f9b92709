/*
 * Draws the model into small pictures from directions spread around it, and draws conclusions from
 * the pixels. Seen projects the points for one direction and Fill rasterizes single triangles; the
 * two public functions differ in what they record for each pixel. HiddenTriangles keeps the
 * nearest triangle, while InlaidShapes keeps only the outline of each shape. The pictures are
 * coarse, so results are approximate for details smaller than a pixel.
 */
#include "engine/figure/sight.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <numeric>

namespace engine {
namespace {

constexpr int Pixels = 64, Directions = 14;  // picture size; a picture is 1.5 times as high as the body
constexpr int FewPixels = 24;                // by which an outline may change

// Projects all points for one direction, in pixels; a larger z is nearer.
std::vector<Vec3> Seen(const Mesh& mesh, float height, int direction) {
  // The heights divide the sphere into equal slices, from 0.929 for the first direction to -0.929
  // for the last.
  const float y = 1 - (float(direction) + 0.5f) * 2 / Directions, r = std::sqrt(1 - y * y);
  const float turn = float(direction) * 2.399963f;  // directions along a spiral
  const Vec3 ahead{std::cos(turn) * r, y, std::sin(turn) * r}, right = Unit(Cross({0, 1, 0.01f}, ahead)),
                                                               up = Cross(ahead, right);
  // A body of height 2 gets 21.3 pixels per unit and is about 43 pixels tall. It should stand on y
  // = 0 around the origin, as the point at half its height becomes the middle of the picture.
  const float size = Pixels / (height * 1.5f), middle = Pixels * 0.5f;
  std::vector<Vec3> seen;
  seen.reserve(mesh.points.size());
  for (const MeshPoint& point : mesh.points) {
    const Vec3 at = (point.position - Vec3{0, height / 2, 0}) * size;
    seen.push_back({Dot(at, right) + middle, Dot(at, up) + middle, Dot(at, ahead)});
  }
  return seen;
}

// Calls paint(x, y, depth) for each pixel of a triangle, unless it faces away.
template <class Paint>
void Fill(const std::vector<Vec3>& points, const uint32_t* corners, Paint paint) {
  const Vec3 a = points[corners[0]], b = points[corners[1]], c = points[corners[2]], u = b - a, w = c - a;
  // Twice the area, negative if the corners run clockwise in the picture. The limit drops
  // triangles that face away or are seen edge-on, and keeps the divisions below from blowing up.
  const float area = u.x * w.y - u.y * w.x;
  if (area < 0.01f) return;
  const int left = std::max(int(std::min({a.x, b.x, c.x})), 0), low = std::max(int(std::min({a.y, b.y, c.y})), 0);
  const int right = std::min(int(std::max({a.x, b.x, c.x})), Pixels - 1),
            top = std::min(int(std::max({a.y, b.y, c.y})), Pixels - 1);
  // How much the shares of corners b and c change per pixel to the right and up. A point is inside
  // if both are at least 0 and their sum is at most 1.
  const Vec2 stepB = Vec2{w.y, -w.x} / area, stepC = Vec2{-u.y, u.x} / area;
  for (int y = low; y <= top; ++y)
    for (int x = left; x <= right; ++x) {
      // Tests the centre of the pixel, so a tiny triangle between centres paints nothing.
      const float dx = float(x) + 0.5f - a.x, dy = float(y) + 0.5f - a.y;
      const float partB = dx * stepB.x + dy * stepB.y, partC = dx * stepC.x + dy * stepC.y;
      if (partB >= 0 && partC >= 0 && partB + partC <= 1) paint(x, y, a.z + partB * u.z + partC * w.z);
    }
}

// 0 means both sides, 1 or 2 only that side. A dye of 5, for example, gives 1.
int WornBy(const MeshPoint& point) { return point.dye >> 2; }

}  // namespace

std::vector<bool> HiddenTriangles(const Mesh& mesh, float height) {
  // Triangles that can hide each other: on the same joint, and worn by the same side.
  std::array<std::vector<uint32_t>, 2> groups[256];
  // The first corner decides for the whole triangle. One worn by both sides enters both groups,
  // and must be hidden in each to count as hidden.
  for (uint32_t i = 0; i < mesh.corners.size(); i += 3) {
    const MeshPoint& first = mesh.points[mesh.corners[i]];
    for (const int side : {1, 2})
      if (WornBy(first) != 3 - side) groups[first.joint][size_t(side - 1)].push_back(i);
  }
  std::vector<bool> covers(mesh.corners.size() / 3), seen(covers.size());
  for (int direction = 0; direction < Directions; ++direction) {
    const std::vector<Vec3> points = Seen(mesh, height, direction);
    for (const auto& sides : groups)
      for (const std::vector<uint32_t>& group : sides) {
        // Without parts for a single side, both groups are equal and the second would give the
        // same pictures.
        if (group.empty() || (&group == &sides[1] && group == sides[0])) continue;
        constexpr uint32_t Nobody = ~0u;
        std::array<std::pair<float, uint32_t>, size_t(Pixels) * Pixels> nearest;
        nearest.fill({-1e9f, Nobody});
        for (const uint32_t triangle : group)
          Fill(points, &mesh.corners[triangle], [&](int x, int y, float near) {
            covers[triangle / 3] = true;
            // Pairs compare by depth first, then by index, so of two triangles at exactly the same
            // depth the later one counts as seen.
            nearest[size_t(y * Pixels + x)] = std::max(nearest[size_t(y * Pixels + x)], {near, triangle});
          });
        for (const auto& [near, triangle] : nearest)
          if (triangle != Nobody) seen[triangle / 3] = true;
      }
  }
  // A triangle that painted no pixel in any direction is not reported, since nothing is known
  // about it.
  for (size_t i = 0; i < covers.size(); ++i) covers[i] = covers[i] && !seen[i];
  return covers;
}

std::vector<bool> InlaidShapes(const Mesh& mesh, const std::vector<ShapeCorners>& shapes, float height) {
  // A row of pixels must fit the 64 bits of one number.
  static_assert(Pixels == 64);
  using Outline = std::array<uint64_t, size_t(Directions) * Pixels>;  // a bit for each pixel, for all directions
  std::vector<Outline> outlines(shapes.size(), Outline{});
  for (int direction = 0; direction < Directions; ++direction) {
    const std::vector<Vec3> points = Seen(mesh, height, direction);
    for (size_t i = 0; i < shapes.size(); ++i)
      for (size_t corner = 0; corner < shapes[i].size(); corner += 3)
        Fill(points, &shapes[i][corner],
             [&](int x, int y, float) { outlines[i][size_t(direction * Pixels + y)] |= uint64_t(1) << x; });
  }
  std::vector<int> areas;
  for (const Outline& outline : outlines) {
    areas.push_back(0);
    for (const uint64_t row : outline) areas.back() += std::popcount(row);
  }
  // Small shapes are judged first, and one found inlaid no longer covers others. Of two identical
  // shapes, therefore, only the first is inlaid and the second keeps the outline.
  std::vector<size_t> smallestFirst(shapes.size());
  std::iota(smallestFirst.begin(), smallestFirst.end(), 0);
  std::ranges::sort(smallestFirst, {}, [&](size_t i) { return areas[i]; });

  std::vector<bool> inlaid(shapes.size());
  // Reads the first corner, so no shape may be empty.
  const auto first = [&](size_t shape) -> const MeshPoint& { return mesh.points[shapes[shape].front()]; };
  for (const size_t i : smallestFirst) {
    // What is left of the outline after removing that of other shapes on the same joint. Shapes
    // worn by one side do not cover anything here, as they may be absent.
    Outline alone = outlines[i];
    for (size_t k = 0; k < shapes.size(); ++k)
      if (k != i && !inlaid[k] && first(k).joint == first(i).joint && WornBy(first(k)) == 0)
        for (size_t row = 0; row < alone.size(); ++row) alone[row] &= ~outlines[k][row];
    // The worst direction decides: at most 24 remaining pixels in each still count as inlaid, 25
    // in a single one do not.
    int most = 0;
    for (size_t row = 0; row < alone.size(); row += Pixels) {
      int left = 0;
      for (size_t y = 0; y < Pixels; ++y) left += std::popcount(alone[row + y]);
      most = std::max(most, left);
    }
    inlaid[i] = most <= FewPixels;
  }
  return inlaid;
}

}  // namespace engine
