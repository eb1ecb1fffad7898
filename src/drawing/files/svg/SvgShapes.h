// Reads the shapes of an SVG file into a drawing.
#pragma once

#include <array>
#include <cmath>
#include <filesystem>
#include <map>
#include <numbers>
#include <optional>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "curves/PathBuilder.h"
#include "drawing/Drawing.h"
#include "drawing/files/Files.h"
#include "drawing/files/FontNotes.h"
#include "drawing/files/Holder.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/FadedGroups.h"
#include "drawing/files/svg/LinkedPicture.h"
#include "drawing/files/svg/SvgClip.h"
#include "drawing/files/svg/SvgPages.h"
#include "drawing/files/svg/SvgPaint.h"
#include "drawing/files/svg/SvgPlace.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/SvgText.h"
#include "drawing/files/svg/XmlTree.h"

class QRect;

// What an element inherits from those around it.
struct SvgScope {
  Affine map;  // from user units to millimetres
  SvgStyle style;
  double width = 0, height = 0;   // what percentages refer to
  const SvgPage* page = nullptr;  // The map leads there, or else into the file.
  const SvgClip* clip = nullptr;
  double opacity = 1;  // the product of those of the elements around
  int faded = 0;       // the number of the innermost faded group
  Holder* holder = nullptr;
  const XmlNode* instance = nullptr;  // the "use" element that shows this one, and names it
  bool copied = false;                // the element lies somewhere inside a "use" element
  bool own = false;  // this program wrote the file, so its shapes are taken as they are

  // What percentages refer to that belong to neither side.
  double Diagonal() const { return std::hypot(width, height) / std::numbers::sqrt2; }
};

std::string NameOf(const XmlNode& element, bool own);  // `own` as in SvgScope
SvgStyle FilledLikeItsLine(SvgStyle style);            // for what a line covers
bool IsLayer(const XmlNode& element);
const XmlNode& RootOf(const XmlNode& element);

class SvgShapes {
 public:
  SvgShapes(Drawing& drawing, const std::vector<SvgPage>& pages, const SvgNames& names,
            const SvgStyleSheet& styles, LeftOut& leftOut, SvgProgram program,
            const std::filesystem::path& folder)
      : drawing_(drawing),
        pages_(pages),
        names_(names),
        styles_(styles),
        leftOut_(leftOut),
        paint_(names, styles, leftOut),
        fonts_(leftOut),
        program_(program),
        folder_(folder) {}

  bool IsSaved() const { return program_ == SvgProgram::kThis; }
  bool WasLayer(ShapeId group) const { return layers_.contains(group); }
  static bool IsShape(const XmlNode& element);  // groups count as shapes
  SvgScope Inside(const XmlNode& element, const SvgScope& outer);
  void Fade(SvgScope& scope);               // as the scope's own style tells
  void NoteEffects(const SvgStyle& style);  // such as masks, which can't be shown

  void NoteFadedGroups();  // once all is read

  // Reads the clip of the element that the scope belongs to, if it has one.
  void ReadClip(const SvgScope& around, std::optional<SvgClip>& clip);

  // `outer.map` leads to the page, y up. Returns kNoShape when nothing of the element is seen.
  ShapeId Read(const XmlNode& element, const SvgScope& outer);

 private:
  // An element with its scope. `unit` is the parent's user unit in mm; `down` tells that the
  // parent's y axis points down.
  struct Item {
    const XmlNode& element;
    SvgScope scope;
    double unit;
    bool down;
    bool isOutlinedApart = false;  // The outline is a shape of its own.

    const XmlNode& Named() const { return scope.instance ? *scope.instance : element; }
    double Length(const char* name, double whole) const;
    Affine FromLowerLeft(double x, double y, double height) const;
  };
  // What of a curve is seen.
  struct CurveLook {
    bool filled = false, outlined = false;
    bool outlineShows = false;  // It has another colour than the fill.
  };
  using Reader = ShapeId (SvgShapes::*)(const Item&);
  static Reader ReaderOf(const XmlNode& element);

  // Both in user units.
  struct Ellipse {
    double x = 0, y = 0, rx = 0, ry = 0;
  };
  struct Rectangle {
    double x = 0, y = 0, width = 0, height = 0, rx = 0, ry = 0;
  };
  static Rectangle RectangleOf(const Item& item);
  static Ellipse EllipseOf(const Item& item);
  static void AddRectangle(const Rectangle& rectangle, PathBuilder& path);
  static void AddEllipse(const Ellipse& ellipse, PathBuilder& path);
  static void AddOutline(const Item& item, PathBuilder& path);

  ShapeId ReadGroup(const Item& item);
  ShapeId ReadSwitch(const Item& item);
  ShapeId ReadWindow(const Item& item);
  ShapeId ReadUse(const Item& item);
  ShapeId ReadPath(const Item& item);
  ShapeId ReadOutline(const Item& item);
  ShapeId ReadLine(const Item& item);
  ShapeId ReadRectangle(const Item& item);
  ShapeId ReadEllipse(const Item& item);
  ShapeId ReadPicture(const Item& item);
  ShapeId ReadText(const Item& item);
  std::optional<CurveData> TrackOf(const XmlNode& element, const SvgScope& text);
  std::size_t MeasureText(const XmlNode& element, bool copied);
  std::size_t MeasureTexts(const XmlNode& element);

  // Where a line carries a marker, in user units.
  struct MarkerPlace {
    TNodeSimple point;
    double angle = 0;  // in which the marker stands if it follows the line, in degrees
  };
  bool CarriesMarkers(const Item& item) const;
  std::vector<MarkerPlace> MarkerPlacesOf(const Item& item) const;
  void AddMarkers(const Item& item, SvgProperty which, std::span<const MarkerPlace> places,
                  Holder& group);
  ShapeId WithMarkers(const Item& item, ShapeId line);  // groups them; the line may be missing

  Holder GroupFor(const Item& item) const;
  template <class Part, class AddPart>
  ShapeId AddParts(const Item& item, std::vector<Part>& parts, const AddPart& add);
  // Hides what lies beyond a window with coordinates of its own, unless the scope's style shows it.
  void ClipToWindow(const Affine& corner, double width, double height, SvgScope& scope,
                    std::optional<SvgClip>& clip) const;
  SvgStyle StyleWhereItStands(const XmlNode& element) const;
  std::vector<TRectDbl> PagesFrom(const SvgPage& page) const;
  std::shared_ptr<const ClipArea> ClipAreaOf(const XmlNode& element, const SvgScope& around);
  bool Clip(const Item& item, ObjectState& state);
  bool CutOff(const ClipArea& clip, ObjectState& state);
  void NoteClips();
  bool IsCut(const SvgClip* clip, const CurveData& area);
  OutlineStyle LineOf(const Item& item);
  bool HasBroadLine(const Item& item);
  std::optional<CurveData> AreaOfBroadLine(const Item& item, const ObjectState& state);
  std::optional<CurveData> AreaOfLine(const Item& item, const ObjectState& state,
                                      const OutlineStyle& outline, const Affine& stretch);
  std::optional<ObjectState> FillBeside(const Item& item, ObjectState state, CurveData& line);
  ShapeId AddWithLine(const Item& item, ObjectState state, CurveData line);
  std::vector<TNodeSimple> DotsOf(const Item& item, const CurveData& curve,
                                  const std::vector<TNodeSimple>& places);
  ShapeId AddWithDots(const Item& item, PathBuilder& path);
  ShapeId AddDot(Item item, TNodeSimple middle);
  ShapeId AddCurve(const Item& item, CurveData curve);
  CurveLook LookOf(const Item& item);
  static void ClosePaths(const Item& item, const CurveLook& look, CurveData& curve);
  ShapeId AddOne(const Item& item, CurveData& curve);
  ShapeId AddFilledByWinding(const Item& item, const CurveLook& look, CurveData curve);
  ShapeId AddShape(const Item& item, VGShapeType type, std::shared_ptr<const ShapeSource> source,
                   const Affine& fromSource);
  ShapeId AddLook(const Item& item, const SvgTextPiece& piece);
  ShapeId Add(const Item& item, ObjectState state);
  bool Paint(const Item& item, ObjectState& state);
  void Describe(const Item& item, ObjectState& state) const;  // sets the name and the rotation
  bool IsInReach(const CurveData& curve);
  void Spend(std::size_t amount);
  void SpendOnCopy(const XmlNode& element);
  void RequireRoomForText(std::size_t nodes) const;
  void SpendOnText(const SvgScope& scope, std::size_t amount);

  struct Picture {
    std::shared_ptr<const ShapeSource> source;  // null when the picture can't be shown
    double x = 0, y = 0, width = 0, height = 0;
  };
  std::shared_ptr<ShapeSource> PictureIn(const XmlNode& element);
  std::shared_ptr<ShapeSource> PartOf(const std::shared_ptr<ShapeSource>& picture,
                                      const QRect& pixels);
  const Picture& PictureOf(const Item& item);

  Drawing& drawing_;
  const std::vector<SvgPage>& pages_;
  const SvgNames& names_;
  const SvgStyleSheet& styles_;
  LeftOut& leftOut_;
  SvgPaint paint_;
  FontNotes fonts_;
  const SvgProgram program_;
  const std::filesystem::path& folder_;                   // of the file, or empty
  std::unordered_map<const XmlNode*, Picture> pictures_;  // copies share one
  std::map<std::filesystem::path, std::shared_ptr<ShapeSource>> linkedPictures_;
  std::map<std::pair<std::shared_ptr<ShapeSource>, std::array<int, 4>>,
           std::shared_ptr<ShapeSource>>
      pictureParts_;  // by their place in the picture, in pixels
  std::uintmax_t roomForPictures_ = RoomForLinkedPictures();
  std::unordered_set<ShapeId> layers_;  // that have become groups
  FadedGroups faded_;
  std::vector<const XmlNode*> used_;  // the targets of the "use" elements being read
  int depth_ = 0;
  std::size_t spent_ = 0, allowed_ = 3'000'000;  // in nodes, on copies
  // The letters may have so many nodes, those of copies not counted.
  std::size_t roomForText_ = MemoryOfMachine() / 2 / sizeof(CurveNode);
  bool areTextsMeasured_ = false;
  std::int64_t windingWork_ = 50'000'000;
  struct ClipPath {
    Affine map;
    double width = 0, height = 0;
    std::shared_ptr<const ClipArea> area;
  };
  std::unordered_map<const XmlNode*, ClipPath> clipPaths_;  // each as it was used last
  std::vector<CurveData>* clipAreas_ = nullptr;  // takes the curves while a clip path is read
  std::size_t spentOnClips_ = 0, spentOnMarkers_ = 0;
  std::int64_t clipWork_ = 100'000'000;
  bool areClipsNoted_ = false;
};

// Several parts become a group of nameless shapes.
template <class Part, class AddPart>
ShapeId SvgShapes::AddParts(const Item& item, std::vector<Part>& parts, const AddPart& add) {
  if (parts.size() == 1) return add(item, parts[0]);
  static const XmlNode kNameless;
  Holder group = GroupFor(item);
  Item member = item;
  member.scope.holder = &group;
  member.scope.instance = &kNameless;
  for (Part& part : parts) {
    add(member, part);
    member.scope.faded = 0;  // The parts of one element may overlap.
  }
  return group.id;
}
