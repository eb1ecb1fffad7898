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
std::string Open(const std::filesystem::path& file);  // what was left out, or nothing
void Save(const std::filesystem::path& file);         // by its ending: .svg, .png, .cmx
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
// Top-level and member shapes changed since then; none: too many to tell, take all.
std::optional<std::vector<ShapeId>> ChangedSince(std::uint64_t revision);

// Picking, on visible and unlocked layers. Groups are picked as wholes.
IVGShape ShapeAt(TNodeSimple point, double tolerance);
IVGShapeRange ShapesInside(const TRectDbl& frame);                       // wholly inside
void SelectNodes(const IVGShape& curve, const std::vector<int>& nodes);  // from 1, in path order

// Who the tools talk to.
struct Hooks {
  std::function<std::optional<TNodeSimple>()> waitForClick;
  std::function<std::optional<TRectDbl>()> waitForDrag;
  std::function<void()> redraw;
};
void SetHooks(Hooks hooks);

}  // namespace desk
