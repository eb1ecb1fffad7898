// What the desk sees of the drawing beyond the tools' interface. Millimetres, whatever the
// document's unit.
#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "drawing/Paint.h"
#include "host/IVGDocument.h"

namespace desk {

// Files. Each throws std::runtime_error with a sentence for the user, and then has changed nothing.
void New(double width = 210, double height = 297);
std::string Open(const std::filesystem::path& file);  // returns what was left out, if anything
void Save(const std::filesystem::path& file);         // by its ending: .svg, .png, .cmx
// Whether saving over the file loses nothing. Another program's drawing may hold more than ours.
bool MaySaveOver(const std::filesystem::path& file);
// Whether it is the open drawing's file, and somebody else has saved something else there since.
bool IsChangedByOthers(const std::filesystem::path& file);
void Close();
bool Unsaved();

// The user's own commands pass over steps in which nothing happened.
bool Undo();
bool Redo();
std::optional<std::string> UndoStep();  // its name; none when there is nothing to undo
std::optional<std::string> RedoStep();

// Painting.
std::vector<PaintedShape> PaintingOrder(const IVGPage& page);  // back to front
std::uint64_t Revision();
// Lists the shapes, at any depth, that changed since a revision. When it returns nothing, any shape
// may have changed.
std::optional<std::vector<ShapeId>> ChangedSince(std::uint64_t revision);

// Picking, on visible and unlocked layers. Groups are picked as wholes.
IVGShape ShapeAt(TNodeSimple point, double tolerance);
IVGShapeRange ShapesInside(const TRectDbl& frame);                       // wholly inside
void SelectNodes(const IVGShape& curve, const std::vector<int>& nodes);  // from 1, in path order
void SelectText(const IVGShape& text, VGTextRange range);  // an empty range removes the mark

// Laying and removing guidelines are changes of the drawing, which can be undone.
void SetGuidelines(std::vector<VGGuideline> guidelines);
void AddGuideline(VGGuideline guideline);  // unless the same one lies there already

// The window's answers to what tools ask of it.
struct Hooks {
  std::function<std::optional<TNodeSimple>()> waitForClick;
  std::function<std::optional<TRectDbl>()> waitForDrag;
  std::function<void()> redraw;
  std::function<TRectDbl()> visibleArea;
  std::function<double()> clickReach;  // how far from a line a click still means it
};
void SetHooks(Hooks hooks);

}  // namespace desk
