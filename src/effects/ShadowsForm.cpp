// The windows of the shadow on the wall, the shadow on the floor and the extrusion.
#include "effects/EffectForm.h"
#include "effects/Shadows.h"

namespace effects {

namespace {

// A block that casts the shadow, with its gap and band. `cast` is the shadow's path.
QIcon ShadowPicture(const std::string& cast, const ShadowEdge& edge) {
  const std::string block = "M70 30h44v38h-44z";
  const auto grown = [](const std::string& path, const std::string& color, int by) {
    return "<path stroke-linejoin='miter' d='" + path + "' fill='" + color + "' stroke='" + color +
           "' stroke-width='" + std::to_string(2 * by) + "'/>";
  };
  const int gap = edge.relief ? 4 : 0, band = edge.band ? gap + 4 : 0;
  return EffectPicture("<rect width='200' height='80' rx='4' fill='#fff' stroke='none'/>" +
                       grown(cast, "#e06000", band) + grown(block, "#e06000", band) +
                       grown(block, "#fff", gap) + grown(block, "#333", 0));
}

template <class Settings>
class ShadowForm : public EffectForm {
 public:
  void Work(Progress& progress) override { CastShadow(EffectSourceShape, shadow_, progress); }
  void ValuesChanged() override { picture_->Show(ShadowPicture(cast_, shadow_.edge)); }

 protected:
  ShadowForm(const IVGShape& source, std::string_view title, std::string cast)
      : EffectSourceShape(source), cast_(std::move(cast)) {
    picture_ = Group(title).Image("Picture", ShadowPicture(cast_, shadow_.edge), kPictureSize);
  }

  void AddEdgeAndButtons(std::string_view tick) {
    constexpr Range kWidths{0.01, 1000};
    ShadowEdge& edge = shadow_.edge;
    auto relief = Group("Relief");
    QCheckBox* hasRelief = relief.Check("RelifCB", tick, &edge.relief);
    EnableWhen(relief.Length("ReliefVal", "Width", &edge.reliefWidth, kWidths), hasRelief);
    auto band = Group("Contour");
    QCheckBox* hasBand = band.Check("ContourCB", tick, &edge.band);
    EnableWhen(band.Length("ContourVal", "Width", &edge.bandWidth, kWidths), hasBand);
    AddUnitsAndButtons(Group(""));
  }

  Settings shadow_;

 private:
  IVGShape EffectSourceShape;
  std::string cast_;
  Illustration* picture_;
};

}  // namespace

class TFXShadowFm : public ShadowForm<WallShadow> {
 public:
  explicit TFXShadowFm(const IVGShape& source)
      : ShadowForm(source, "Shadow on the wall", "M86 14h44v38h-44z") {
    auto offset = Group("Offset");
    offset.Length("OffsetRight", "Right", &shadow_.right, {0, 1000});
    offset.Length("OffsetTop", "Top", &shadow_.up, {0, 1000});
    AddEdgeAndButtons("Enabled");
  }
};

class TFXShadowDropFm : public ShadowForm<FloorShadow> {
 public:
  explicit TFXShadowDropFm(const IVGShape& source)
      : ShadowForm(source, "Shadow on floor", "M84 68h30l34-26h-30z") {
    auto offset = Group("Offset");
    offset.Number("NakAngle", "Angle", &shadow_.angle, {-89, 89});
    offset.Number("Depth", "Depth, %", &shadow_.depth, {10, 1000});
    AddEdgeAndButtons("Enabled");
  }
};

class TFXShadowExtrudeFm : public ShadowForm<Extrusion> {
 public:
  explicit TFXShadowExtrudeFm(const IVGShape& source)
      : ShadowForm(source, "Extrude", "M70 30l36-18h30v26l-22 30h-44z") {
    auto offset = Group("Offset");
    offset.Number("OffsetDX", "Center, axis X, %", &shadow_.centreX, {-200, 200});
    offset.Number("OffsetDY", "Center, axis Y, %", &shadow_.centreY, {-200, 200});
    TZelkSpinEdit* depth = offset.Number("Depth", "Depth, %", &shadow_.depth, {10, 99});
    EnableWhen(depth, offset.Check("Perspective", "Perspective", &shadow_.perspective));
    AddEdgeAndButtons("Enable");
  }
};

void StartShadowOnWallEffect() { RunOnGroupedSelection<TFXShadowFm>(); }
void StartShadowOnFloorEffect() { RunOnGroupedSelection<TFXShadowDropFm>(); }
void StartExtrudeEffect() { RunOnGroupedSelection<TFXShadowExtrudeFm>(); }

}  // namespace effects
