// Reads the shapes of an SVG file into a drawing.
#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "drawing/Drawing.h"
#include "drawing/files/Holder.h"
#include "drawing/files/LeftOut.h"
#include "drawing/files/svg/SvgPaint.h"
#include "drawing/files/svg/SvgStyle.h"
#include "drawing/files/svg/XmlTree.h"

// What an element finds around it.
struct SvgScope {
  Affine map;  // from user units to millimetres
  SvgStyle style;
  double width = 0, height = 0;  // what percentages refer to
  Holder* holder = nullptr;
  const XmlNode* instance = nullptr;  // the "use" element that shows this one, and names it
  bool copied = false;                // anywhere inside a "use" element
  bool own = false;                   // written by this program: nothing is mended
};

std::string NameOf(const XmlNode& element);

class SvgShapes {
 public:
  SvgShapes(Drawing& drawing, const SvgNames& names, const SvgStyleSheet& styles, LeftOut& leftOut)
      : drawing_(drawing),
        names_(names),
        styles_(styles),
        leftOut_(leftOut),
        paint_(names, styles, leftOut) {}

  static bool IsShape(const XmlNode& element);  // or a group
  SvgScope Inside(const XmlNode& element, const SvgScope& outer) const;

  // `outer.map` leads to the page, y up. None: nothing of it is seen.
  ShapeId Read(const XmlNode& element, const SvgScope& outer);

 private:
  // An element among its surroundings. `unit` is the parent's user unit in mm, `down` tells that y
  // runs down there.
  struct Item {
    const XmlNode& element;
    SvgScope scope;
    double unit;
    bool down;

    const XmlNode& Named() const { return scope.instance ? *scope.instance : element; }
    double Length(const char* name, double whole) const;
    Affine FromLowerLeft(double x, double y, double height) const;
  };
  using Reader = ShapeId (SvgShapes::*)(const Item&);
  static Reader ReaderOf(const XmlNode& element);

  ShapeId ReadGroup(const Item& item);
  ShapeId ReadSwitch(const Item& item);
  ShapeId ReadWindow(const Item& item);
  ShapeId ReadUse(const Item& item);
  ShapeId ReadPath(const Item& item);
  ShapeId ReadLine(const Item& item);
  ShapeId ReadPolygon(const Item& item);
  ShapeId ReadRectangle(const Item& item);
  ShapeId ReadEllipse(const Item& item);
  ShapeId ReadPicture(const Item& item);
  ShapeId ReadText(const Item& item);

  Holder GroupFor(const Item& item) const;
  template <class Part, class AddPart>
  ShapeId AddParts(const Item& item, std::vector<Part>& parts, const AddPart& add);
  ShapeId AddCurve(const Item& item, CurveData curve);
  ShapeId AddShape(const Item& item, VGShapeType type, std::shared_ptr<const ShapeSource> source,
                   const Affine& fromSource);
  ShapeId Add(const Item& item, ObjectState state);
  void Describe(const Item& item, ObjectState& state) const;  // its name and how far it was turned
  bool IsInReach(const CurveData& curve);
  void Spend(std::size_t amount);

  struct Picture {
    std::shared_ptr<const ShapeSource> source;  // null: it can't be shown
    double x = 0, y = 0, width = 0, height = 0;
  };
  const Picture& PictureOf(const Item& item);

  Drawing& drawing_;
  const SvgNames& names_;
  const SvgStyleSheet& styles_;
  LeftOut& leftOut_;
  SvgPaint paint_;
  std::unordered_map<const XmlNode*, Picture> pictures_;  // copies share one
  std::vector<const XmlNode*> used_;                      // by the "use" elements being read
  int depth_ = 0;
  std::size_t spent_ = 0;
  std::int64_t windingWork_ = 50'000'000;
};
