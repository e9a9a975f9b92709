/*
 * Decides whether an object of the grid meets a circle or an upright rectangle, leaving the
 * geometry to SpatialPartition.
 */
#include "lockstep/spatial/overlap_shapes.h"

#include "lockstep/spatial/spatial_partition.h"

namespace lockstep {

bool OverlapCircle::ObjectInShape(ISpatialObject* spatialObject) {
  if (!requireCenterOverlap) return SpatialPartition::ObjectInRadius(centerPoint, shapeRadius, spatialObject);
  // Only the object's centre has to lie within shapeRadius; its own radius is not subtracted here,
  // as ObjectInRadius does.
  return SpatialPartition::GetOctileDistance(centerPoint - spatialObject->spPosition()) <= shapeRadius;
}

bool OverlapRect::ObjectInShape(ISpatialObject* spatialObject) {
  const Vector2Fixed upperRight = centerPoint + Vector2Fixed(width / 2, height / 2);
  const Vector2Fixed lowerLeft = centerPoint - Vector2Fixed(width / 2, height / 2);
  return SpatialPartition::ObjectInRectangle(upperRight, lowerLeft, {lowerLeft.X, upperRight.Y},
                                             {upperRight.X, lowerLeft.Y}, spatialObject);
}

}  // namespace lockstep
