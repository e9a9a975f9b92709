/*
 * Works out the camera of a portrait and where points appear in its picture, as fractions from 0
 * to 1 with (0.5, 0.5) for the portrait's middle. PlaceIn and OutlineOf both use LookOf, so their
 * results agree with its projection.
 */
#include "engine/draw/portraits.h"

#include <algorithm>
#include <cmath>

namespace engine {

Projection LookOf(const Portrait& p) {
  constexpr float CameraDistance = 9, FrameHalf = 1.18f;  // in multiples of the radius
  Projection look;
  const float pitch = Radians(p.pitch), far = p.radius * CameraDistance;
  look.ahead = {0, -std::sin(pitch), std::cos(pitch)}, look.right = {1, 0, 0}, look.up = Cross(look.ahead, look.right);
  look.eye = p.middle - look.ahead * far;
  const float aspect = p.size.x / p.size.y, narrow = std::min(1.0f, aspect);
  // At the middle's distance, 1.18 radii reach from the centre to the edge of the shorter side.
  // With an aspect of 0.5, `high` is halved and `wide` stays at 9 / 1.18.
  const float high = CameraDistance / FrameHalf * narrow, wide = high / aspect;
  const float nearest = far * 0.3f, farthest = far * 2.5f, depth = (farthest + nearest) / (farthest - nearest);
  const Vec3 rows[] = {look.right * wide, look.up * high, look.ahead * depth, look.ahead};
  const float ends[] = {0, 0, -2 * farthest * nearest / (farthest - nearest), 0};
  for (int row = 0; row < 4; ++row) {
    // The matrix is stored column by column. Its last row yields the distance along the view, by
    // which Project divides, so points must lie in front of the eye.
    look.m[row] = rows[row].x, look.m[4 + row] = rows[row].y, look.m[8 + row] = rows[row].z;
    look.m[12 + row] = ends[row] - Dot(rows[row], look.eye);
  }
  return look;
}

static Vec2 Project(const Projection& look, Vec3 p) {
  const auto row = [&](int i) { return look.m[i] * p.x + look.m[4 + i] * p.y + look.m[8 + i] * p.z + look.m[12 + i]; };
  return Vec2{row(0), row(1)} / row(3) * 0.5f + Vec2{0.5f, 0.5f};
}

Vec2 PlaceIn(const Portrait& portrait, Vec3 point) { return Project(LookOf(portrait), point); }

// Without any points the box stays inverted, with min above max.
Box OutlineOf(const Portrait& portrait) {
  constexpr float Far = 1e9f;
  Box outline{{Far, Far}, {-Far, -Far}};
  const Projection look = LookOf(portrait);
  for (const Portrait::Sitter& sitter : portrait.sitters)
    for (const MeshPoint& point : sitter.model->near.points) {
      // Points whose joint has no pose keep their place in the model.
      const bool posed = point.joint < sitter.pose.size();
      const Vec3 p = posed ? sitter.pose[point.joint] * point.position : point.position;
      const Vec2 seen = Project(look, sitter.at * p);
      outline.min = {std::min(outline.min.x, seen.x), std::min(outline.min.y, seen.y)};
      outline.max = {std::max(outline.max.x, seen.x), std::max(outline.max.y, seen.y)};
    }
  return outline;
}

}  // namespace engine
