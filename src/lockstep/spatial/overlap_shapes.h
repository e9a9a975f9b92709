// Shapes for finding the objects in an area. The caller keeps the shape and sets its position before each query.
#pragma once

#include "lockstep/spatial/spatial_object.h"

namespace lockstep {

class IOverlapShape {
 public:
  Vector2Fixed centerPoint;
  int64_t shapeRadius = 0;  // the search radius; must cover the whole shape

  virtual ~IOverlapShape() = default;
  virtual bool ObjectInShape(ISpatialObject* spatialObject) = 0;
};

class OverlapCircle : public IOverlapShape {
 public:
  bool requireCenterOverlap = false;  // if false, any overlap counts

  bool ObjectInShape(ISpatialObject* spatialObject) override;
};

class OverlapRect : public IOverlapShape {
 public:
  int64_t height = 0, width = 0;

  bool ObjectInShape(ISpatialObject* spatialObject) override;
};

}  // namespace lockstep
