// What the tests of the nesting windows draw, and how they look at picture and drawing.
#pragma once

#include <QApplication>
#include <QWidget>
#include <map>

#include "desk/ToolRun.h"
#include "model/ShapesClass.h"

namespace nesting {

template <class Widget>
Widget& Find(const char* name) {
  for (QWidget* widget : QApplication::allWidgets())
    if (widget->objectName() == name) return dynamic_cast<Widget&>(*widget);
  throw StepError(std::string("There is no ") + name);
}

void OpenLetters(ToolRun& run);
// A drawing of rectangles, side by side: "box1", "box2" and so on.
void DrawBoxes(ToolRun& run, const std::vector<TNodeSimple>& sizes);
std::map<std::string, TRectDbl> Boxes(ToolRun& run);  // of all shapes, by their names

// Presses OK. The selected shapes must then lie as the picture showed them, at the distance.
void ExpectOkToWriteThePicture(ToolRun& run, const char* picture, double distance);

// These work in the windows' thread, on the selection.
struct DrawnOutline {
  TZelkOneCurve curve;
  TRectDbl box;
  TNodeSimpleArr points;
};

std::vector<DrawnOutline> OutlinesOfDrawing();
// Of the nearest two shapes; below 0 where one lies on the other.
double LeastGap(const std::vector<DrawnOutline>& outlines);

}  // namespace nesting
