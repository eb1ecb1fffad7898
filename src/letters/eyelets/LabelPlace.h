// Finds room for a banner's label among its eyelets.
#pragma once

#include "letters/eyelets/Eyelets.h"

namespace letters {

// The box of the label where it is to stand: in the middle of the bottom band, or below a banner
// whose band lies inside. Where eyelets stand there, it moves between two of them, or over or under
// them if it is too long for that. Without room it covers as little of them as possible.
TRectDbl PlaceOfLabel(const TRectDbl& label, const TRectDbl& banner, const EyeletParameters& p,
                      const std::vector<TRectDbl>& eyelets);

}  // namespace letters
