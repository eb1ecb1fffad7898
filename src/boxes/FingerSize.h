// Adapts finished finger joints to material of another thickness: fingers get longer or shorter,
// slots wider or narrower.
#pragma once

#include <optional>

#include "model/ShapesClass.h"

namespace boxes {

// Joins lines that run on straight, and turns outer contours clockwise and holes the other way. The
// functions below expect shapes in this form.
TZelkShapes PrepareWorkingShapes(TZelkShapes shapes);

// The commonest length of the straight sides between two right angles; none without such sides.
std::optional<double> DetectFingerSize(const TZelkShapes& shapes);

// The sides that ChangeFingerSize would change.
std::vector<TZelkOneSegment> FingerSides(const TZelkShapes& shapes, double size);

// An outline whose fingers can't be told from its other sides stays as it is.
struct ChangedOutlines {
  int changed = 0;
  int missed = 0;  // They seem to have fingers or to be slots, but stayed as they were.
};
ChangedOutlines ChangeFingerSize(TZelkShapes& shapes, double oldSize, double newSize);

// Writes a curve for each colour of a shape, in one undo step, and then deletes the shapes that
// they were read from.
void WriteChangedShapes(const TZelkShapes& shapes, bool leaveOriginal);

}  // namespace boxes
