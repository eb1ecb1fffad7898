// The drawing behind the references (IVG...): a tree of objects, the selection and the undo steps.
// Only drawing/ uses this; tools use the IVG classes, the desk uses Desk.h.
//
// Everything is in millimetres. The cost of a change follows what changes: a step remembers the old
// state of each object that it touched, once (see Journal.h); states share their curves.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/SafeFile.h"
#include "curves/Affine.h"
#include "curves/CurveData.h"
#include "host/IVGStyle.h"
#include "model/ShapeId.h"

// A shape that is no curve keeps its source: the numbers from which its outline is made. The source
// lies at the origin, and ObjectState::place maps it to the page.
struct RectangleSource {
  double width = 0, height = 0;  // from (0, 0) to the upper right
  double radius = 0;             // of the corners
};
struct EllipseSource {
  double rx = 0, ry = 0;  // about (0, 0)
  // A pie runs counter-clockwise from `start` by `sweep`, in degrees. A whole ellipse has no sweep.
  double start = 0, sweep = 0;
};
// Each line begins at x = 0, lies about it, or ends there, which stays so when the letters change.
enum class TextAlign : std::uint8_t { kLeft, kMiddle, kRight };
// An SVG tells it. Otherwise a line that begins with a Hebrew or Arabic word runs to the left.
enum class TextRun : std::uint8_t { kAsFirstWord, kRight, kLeft };
struct TextSource {
  std::string text;  // lines end with CR
  std::string font;
  double points = 12;
  int weight = 400;  // 700 is bold
  bool italic = false;
  std::string stretch = {};                // such as "condensed"
  std::string axes = {};                   // of a variable font, such as "wght=550"
  std::string features = {};               // such as "lnum=1"
  double spacing = 0, wordSpacing = 0;     // after each letter and each blank, in sizes of the font
  double frameWidth = 0, frameHeight = 0;  // in mm; only a paragraph text has a frame
  TextAlign align = TextAlign::kLeft;      // a paragraph text has no other
  TextRun run = TextRun::kAsFirstWord;
};
struct PictureSource {
  std::string bytes;                // the picture file as it was read
  double width = 0, height = 0;     // in mm, from (0, 0) to the upper right
  mutable std::string packed = {};  // for other programs, made when it is first saved
};
using ShapeSource =
    std::variant<std::monostate, RectangleSource, EllipseSource, TextSource, PictureSource>;

enum class ObjectKind : std::uint8_t { kDocument, kPage, kLayer, kShape };

// Siblings are chained, so that adding, moving or deleting one object touches only its neighbours.
// The document's children are its pages, in order; a page's are its layers, a layer's and a group's
// are shapes, all from back to front.
//
// The contents of a container are children of a shape that is no group: they are attached to it
// without being members. The live contour of a group is its backmost member.
struct ObjectLinks {
  ShapeId parent = kNoShape;
  ShapeId behind = kNoShape;   // the next sibling towards the back
  ShapeId inFront = kNoShape;  // the next sibling towards the front
  ShapeId back = kNoShape;     // the first child
  ShapeId front = kNoShape;    // the last child
  std::int64_t height = 0;     // grows from sibling to sibling towards the front

  friend bool operator==(const ObjectLinks&, const ObjectLinks&) = default;
};

struct ObjectState {
  ObjectKind kind = ObjectKind::kShape;
  VGShapeType type = VGShapeType::Curve;
  bool visible = true;    // layers
  bool locked = false;    // layers
  bool isEffect = false;  // the shape is the live contour of its group
  std::string name;
  TRectDbl page;                        // pages: the lower left corner lies at (0, 0)
  std::vector<VGGuideline> guidelines;  // the document

  // Shapes.
  CurveRef curve;                             // the outline as shown, on the page; null for groups
  std::shared_ptr<const ShapeSource> source;  // null for curves and groups
  Affine place;
  FillStyle fill;
  OutlineStyle outline;
  double transparency = 0;  // percent
  std::string hyperlink;
  double rotation = 0;                        // degrees
  std::optional<TNodeSimple> rotationCentre;  // when empty, the centre of the box serves
  mutable std::optional<TRectDbl> box;        // cached by Drawing::BoxOf
};

class Journal;

class Drawing {
 public:
  Drawing();  // one page of 210 x 297 mm with one layer
  explicit Drawing(const TRectDbl& page);
  ~Drawing();

  // The state of a living object. State throws HostError for a deleted one, Find returns null.
  // Both results are valid until the next change.
  const ObjectState& State(ShapeId id) const;
  const ObjectState* Find(ShapeId id) const;
  const ObjectLinks& Links(ShapeId id) const;

  // These may be called only inside an Operation.
  ObjectState& Change(ShapeId id);  // the state to write to; the old one is remembered
  // Returns the curve for editing in place when undo already holds an older one, else null. This
  // spares a tool that edits one curve many times a copy at each edit. The edit must either succeed
  // or change nothing.
  CurveData* OwnCurve(ShapeId id);
  ShapeId Add(ObjectState state, ShapeId parent);         // in front of all its siblings
  ShapeId AddBehind(ObjectState state, ShapeId sibling);  // directly behind it
  ShapeId AddPage(const TRectDbl& box);                   // the last one, with a layer
  // Finds where a new shape lands that is meant for a layer. On a hidden or locked one nobody could
  // see or select it, so another layer of the same name takes it, and is made when missing.
  ShapeId LayerInReach(ShapeId layer);
  void MoveInto(ShapeId id, ShapeId parent);      // in front there
  void PlaceBehind(ShapeId id, ShapeId sibling);  // directly behind it, in its parent
  void Remove(ShapeId id);  // with all it holds. A group that becomes empty goes too
  // Copies a shape of this or another drawing, with all it holds, to the front of `parent`.
  ShapeId AddCopy(const Drawing& from, ShapeId shape, ShapeId parent);
  // An older live contour of the group becomes a plain member.
  void AttachEffect(ShapeId effect, ShapeId group);

  ShapeId EffectOf(ShapeId group) const;                     // kNoShape when it has none
  std::vector<ShapeId> ContentsOf(ShapeId container) const;  // back to front
  std::vector<ShapeId> WithAttached(ShapeId top) const;      // as WithMembers, with contents

  // These leave contents out.
  std::vector<ShapeId> Children(ShapeId parent) const;  // back to front; of the document: its pages
  std::vector<ShapeId> FrontToBack(ShapeId parent) const;  // its children
  // The outermost shapes of a page on layers that are shown and not locked, front to back.
  std::vector<ShapeId> Selectable(ShapeId page) const;
  std::vector<ShapeId> WithMembers(ShapeId top) const;  // at every depth, parents first, from front
  // Compares shapes at any depth and on any layer. Members count as in front of their group.
  bool IsInFront(ShapeId shape, ShapeId other) const;
  std::vector<std::size_t> BackToFront(const std::vector<ShapeId>& shapes) const;  // as indexes
  TRectDbl BoxOf(ShapeId shape) const;  // true to the curves; a group's holds all its members
  ShapeId Root() const { return root_; }
  ShapeId GroupOf(ShapeId shape) const;  // kNoShape when it is no member of a group
  // Drops repeated shapes, and those that lie inside another of the given ones. The order stays.
  std::vector<ShapeId> Outermost(const std::vector<ShapeId>& shapes) const;
  ShapeId LayerOf(ShapeId shape) const;
  ShapeId PageOf(ShapeId shapeOrLayer) const;

  // Undo does not change which page is open and which layer takes new shapes.
  ShapeId ActivePage() const;
  ShapeId ActiveLayer() const;
  void Activate(ShapeId pageOrLayer);

  // The shape selected last comes first. Changing the selection belongs inside an Operation, but
  // outside a group it is no undo step.
  std::vector<ShapeId> Selection() const;
  std::vector<ShapeId> SelectionOnPage() const;  // the part on the open page, which commands take
  void SetSelection(const std::vector<ShapeId>& shapes);  // passes over dead and repeated ones
  void Select(ShapeId shape);  // comes first; nothing changes when it is selected
  void Deselect(ShapeId shape);
  bool IsSelected(ShapeId shape) const;
  // If any of the shapes is selected, their successors take their place in the selection. This must
  // be called before the shapes are removed.
  void ReplaceInSelection(const std::vector<ShapeId>& shapes,
                          const std::vector<ShapeId>& successors);

  // Changes a curve without an undo step, which is how the user's selection of nodes is stored.
  void SetCurveQuietly(ShapeId shape, CurveRef curve);

  void BeginGroup(std::string_view name);
  void EndGroup();
  void CancelGroup();
  bool InGroup() const;
  bool InChangedGroup() const;  // the open group has changed something
  void Undo(int steps);         // like Redo, it turns to the page on which the change lies
  void Redo(int steps);
  struct StepInfo {
    std::string name;
    bool empty = true;  // nothing but perhaps the selection changed
  };
  std::vector<StepInfo> Steps() const;  // newest first
  // The user's own commands pass over steps in which nothing changed. They return false when only
  // such steps are left.
  bool UndoChange();
  bool RedoChange();
  const StepInfo* ChangeToUndo() const;  // null when there is none
  const StepInfo* ChangeToRedo() const;
  void ForgetSteps();

  // Steps are named by numbers that no other step of any drawing has; 0 means no step.
  std::uint64_t NewestStep() const;
  std::uint64_t NewestChange() const;  // passes over steps in which nothing changed
  std::uint64_t StepJustMade() const;  // 0 once it was taken back, or another group was opened
  int TouchedStates() const;           // recorded by the newest step

  // Grows with every change, also of the selection, undo and redo included.
  std::uint64_t Revision() const;
  // Lists the shapes changed, made or deleted since a revision, or returns nothing when the log no
  // longer reaches back that far.
  std::optional<std::vector<ShapeId>> ChangedSince(std::uint64_t revision) const;

  VGUnit unit = VGUnit::Millimetre;
  VGReferencePoint referencePoint = VGReferencePoint::Centre;
  VGUnit rulerUnit = VGUnit::Millimetre;
  double scale = 1;
  KnownFile file;                 // as it was opened or saved last
  std::uint64_t savedChange = 0;  // NewestChange() at the time of saving

  // The characters that the user has marked in a text. The mark holds while the text is unchanged.
  struct TextMark {
    ShapeId shape = kNoShape;
    std::string text;
    VGTextRange range;
  } textMark;

 private:
  friend class Operation;
  bool IsAttached(ShapeId id) const;
  std::vector<ShapeId> Subtree(ShapeId top, bool withAttached) const;
  void Relink(ShapeId id, ShapeId parent, ShapeId inFront);
  void Unlink(ShapeId id);
  void Link(ShapeId id, ShapeId parent, ShapeId inFront);
  std::int64_t HeightBehind(ShapeId sibling);
  void CheckPlace(ShapeId id, ShapeId parent) const;
  void RemoveIfEmpty(ShapeId group);
  void TurnToChange(const std::vector<ShapeId>& changed);  // unless some of it is on the open page

  std::unique_ptr<Journal> journal_;
  ShapeId root_ = kNoShape;
  ShapeId activePage_ = kNoShape;
  std::map<ShapeId, ShapeId> activeLayers_;  // by page
};

// OpenDrawing throws HostError when no drawing is open; FindDrawing then returns null.
Drawing& OpenDrawing();
Drawing* FindDrawing();
void ReplaceDrawing(std::unique_ptr<Drawing> drawing);  // null closes the drawing

// One call of a tool. Every public operation that changes something lives in one: it counts the
// call and lets tests refuse it, makes the change an undo step of its own outside a group, and
// takes everything back when an exception leaves it. Operations inside an operation belong to the
// outer one.
class Operation {
 public:
  // The name is a literal: "Move". Outside a group it is also that of the undo step.
  explicit Operation(std::string_view name);           // on the open drawing
  Operation(Drawing& drawing, std::string_view name);  // while a file is read
  ~Operation();
  Operation(const Operation&) = delete;
  Operation& operator=(const Operation&) = delete;

  // Counts a call that changes nothing in the drawing, and refuses it when a test wants that.
  static void Count(std::string_view name);

  // For tests (see HostTest.h).
  static void Fail(std::string_view name, int n);
  static int Calls(std::string_view name);
  static void ResetCalls();

 private:
  Drawing& drawing_;
  std::string_view name_;
  int exceptions_;
};

// These convert between the document's unit and millimetres. Millimetres pass unchanged, bit for
// bit.
double UnitLength(VGUnit unit);  // in millimetres
double ToMillimetres(double value);
double FromMillimetres(double value);
TNodeSimple ToMillimetres(TNodeSimple point);  // throws HostError beyond kFarthest
TNodeSimple FromMillimetres(TNodeSimple point);
TRectDbl FromMillimetres(const TRectDbl& box);
