// Shapes for listing the objects in an area. Their owners keep them, and set their position before each query.
#pragma once

#include "lockstep/spatial/spatial_object.h"

namespace lockstep {

class IOverlapShape {
 public:
  Vector2Fixed centerPoint;
  int64_t shapeRadius = 0;  // how far from the centre the grid looks; must cover the shape

  virtual ~IOverlapShape() = default;
  virtual bool ObjectInShape(ISpatialObject* spatialObject) = 0;
};

class OverlapCircle : public IOverlapShape {
 public:
  bool requireCenterOverlap = false;  // else any overlap counts

  bool ObjectInShape(ISpatialObject* spatialObject) override;
};

class OverlapRect : public IOverlapShape {
 public:
  int64_t height = 0, width = 0;

  bool ObjectInShape(ISpatialObject* spatialObject) override;
};

}  // namespace lockstep
