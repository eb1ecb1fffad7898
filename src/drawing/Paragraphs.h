// Paragraph texts: texts that wrap in a frame. As for every text, the first base line starts at
// (0, 0) of the source; the frame's top lies one letter size above it.
#pragma once

#include "drawing/Drawing.h"

const TextSource* ParagraphOf(const ObjectState& shape);  // null for any other shape

TRectDbl FrameOf(const TextSource& paragraph);                        // in the source
TRectDbl FrameBox(const TextSource& paragraph, const Affine& place);  // on the page
bool Overflows(const TextSource& text);

// The lines of any text as they are shown. In a frame they break at blanks, and a word that is
// wider than the frame breaks between its letters.
std::vector<std::string> ShownLines(const TextSource& text);
