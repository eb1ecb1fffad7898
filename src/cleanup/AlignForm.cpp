// The panel that aligns and distributes. It stays open beside the drawing.
#include <QTabWidget>

#include "cleanup/Align.h"
#include "ui/Form.h"
#include "ui/ToolIcon.h"

namespace cleanup {

namespace {

// The reference is the large square, and the moved shape the small one.
QIcon PictureOf(Alignment alignment) {
  constexpr int kCorner[] = {1, 4, 7, 13, 19, 22, 25};
  return Sketch("<path stroke-width='1' d='M7 7h18v18H7z'/><rect fill='#e06000' stroke='none' x='" +
                std::to_string(kCorner[static_cast<int>(alignment.x)]) + "' y='" +
                std::to_string(kCorner[6 - static_cast<int>(alignment.y)]) +
                "' width='6' height='6'/>");
}

std::string HintOf(Alignment alignment) {
  constexpr const char* kAcross[] = {"Outside left", "On the left edge",  "Inside left",  "Center",
                                     "Inside right", "On the right edge", "Outside right"};
  constexpr const char* kUp[] = {"outside bottom", "on the bottom edge", "inside bottom", "center",
                                 "inside top",     "on the top edge",    "outside top"};
  return std::string(kAcross[static_cast<int>(alignment.x)]) + ", " +
         kUp[static_cast<int>(alignment.y)];
}

}  // namespace

class TAlignFm : public TForm {
 public:
  TAlignFm() : TForm("Align", {.keepsPlace = true}) {
    QTabWidget* pages = Pages("PageControl1");
    AddPlaces(Page(pages, "Align"));
    AddDistribution(Page(pages, "Distribute"));
    pages->setCurrentIndex(1);
    Buttons(Close.Named("Button1"));
  }

 private:
  // The places on the edges stand to the right of the others. 0 leaves a tile empty.
  static void AddPlaces(Rows page) {
    constexpr int kTags[5][9] = {{1, 2, 3, 4, 5},
                                 {6, 7, 8, 9, 10, 0, 26, 27, 28},
                                 {11, 12, 13, 14, 15, 0, 29, 0, 30},
                                 {16, 17, 18, 19, 20, 0, 31, 32, 33},
                                 {21, 22, 23, 24, 25}};
    Rows tiles = page.Tiles(9);
    for (const auto& row : kTags) {
      for (const int tag : row) {
        if (tag == 0) {
          tiles.Add("", {}, new QWidget)->setMinimumWidth(8);
          continue;
        }
        tiles.PictureButton(("T_PanelSB" + std::to_string(tag)).c_str(), HintOf(AlignmentOf(tag)),
                            PictureOf(AlignmentOf(tag)), [tag] { AlignToReference(tag); });
      }
    }
  }

  void AddDistribution(Rows page) {
    auto* distance =
        page.Length("T_PanelDistrOffset", "Distance", &rule_.distance, {-40000, 40000});
    auto row = page.Row();
    auto* byLength = row.Check("T_PanelDistrLengthEnabled", "Length", &rule_.useLength);
    EnableWhen(row.Length("T_PanelDistrLength", {}, &rule_.length, {-40000, 40000}), byLength);
    EnableWhen(distance, byLength, false);
    page.Check("T_PanelDistrOutline", "With outline", &rule_.withOutline);
    page.Check("T_PanelDistrOrderSelection", "Order by selection", &rule_.orderBySelection);
    page.Units("ecUnits", {"mm", "M", "inch", "cm"}, 2);
    auto buttons = page.Tiles(2);
    buttons.Button("T_PanelDistrBH", "Horizontal",
                   Sketch("<path d='M2 4h5v16H2zM13 10h6v10h-6zM25 7h5v13h-5z'/>"
                          "<path class='new' d='M7 26h6M19 26h6'/>"),
                   [this] { DistributeSelection(rule_, Direction::kHorizontal); });
    buttons.Button("T_PanelDistrBV", "Vertical",
                   Sketch("<path d='M12 2h16v5H12zM12 13h10v6H12zM12 25h13v5H12z'/>"
                          "<path class='new' d='M6 7v6M6 19v6'/>"),
                   [this] { DistributeSelection(rule_, Direction::kVertical); });
  }

  Distribution rule_;
};

void StartAlignPanel(int) { OpenSingle<TAlignFm>(); }

}  // namespace cleanup
