// Between the drawing and the methods: what a placement reads, and how its LEDs are drawn.
#pragma once

#include <optional>

#include "bridge/Pixels.h"
#include "lighting/led/Methods.h"

namespace lighting {

// Every selected shape is a letter, and so is every member of a selected group.
std::vector<IVGShape> SelectedLetterShapes();
Letters SelectedLetters();  // in the same order
// LEDs beside letters are those of an earlier day, and need no light. LEDs alone are shapes as all
// others.
IVGShapeRange WithoutLEDs(const IVGShapeRange& shapes);

// These set the LED of the filter with its size. The second is false when the shape is gone.
void ChooseModule(TFilterLEDs& filter, const TSingleLED& entry);
bool ChooseCustomShape(TFilterLEDs& filter, const IVGShape& shape);

// Takes the selected curve when it has one path, and else tells the user and keeps no shape.
void SetMasterShape(IVGShape& masterShape);
// Completes the settings of a shape fill, for which the user may have to click. False: the user
// has pressed Escape, or has been told what is wrong.
bool ReadMaster(FillSettings& fill, const IVGShape& masterShape);

// The mean colour round a point of a picture that covers the box.
int SampleBitmapColor(const Pixels& picture, const TRectDbl& sampleBox, TNodeSimple at);
// Only a fill can take the colours of the selected artwork.
void AssignLEDColors(TOneLEDArr& placed, const TFilterLEDs& filter, bool isFill);

// The LEDs are one undo step and become the selection, and earlier ones go. A stopped job changes
// nothing.
void WriteLEDsToDocument(const TOneLEDArr& placed, const TFilterLEDs& filter, Progress& progress,
                         const IVGShapeRange& replaced = {});

}  // namespace lighting
