#include "ui/RowTable.h"

#include <gtest/gtest.h>

#include <QKeyEvent>

#include "base/Numbers.h"
#include "desk/ToolRun.h"
#include "ui/EditorPanel.h"
#include "ui/ValueGrid.h"

namespace {

struct Material {
  std::string name;
  double price = 0;
  bool used = false;
};

class TMaterialsFm : public TForm {
 public:
  TMaterialsFm() : TForm("Materials") {
    table = Fill("List", new RowTable(*this, {{"Name", 200}, {"Cost", 60, kNumbers}}));
    table->Show(materials, [this](const Material& one) -> TableRow {
      ++asked;
      return {{one.name, GeneralText(one.price)}, Swatch(255), one.used};
    });
    table->OnSelect = [this](int row) {
      edited_ = materials[static_cast<std::size_t>(row)];
      ShowVariables();
    };
    table->OnTick = [this](int row, bool on) {
      materials[static_cast<std::size_t>(row)].used = on;
    };
    table->Menu()->Item("Remove1", "Delete", [this] {
      materials.erase(materials.begin() + table->Selected().value());
      table->Refresh();
    });
    auto* name = Text("Name", "Name", &edited_.name);
    EnableWhen(name, [this] { return table->Selected().has_value(); });
    On(name, [this] { Store(); });
    auto* panel = new EditorPanel(*this, "Panel", table);
    panel->Number("Price", "Price", &edited_.price);
    panel->AddOK("ButtonOKPrice", [this] { Store(); });
    table->OnOpen = [panel](int) { panel->Open(); };
    Buttons(OK);
  }

  std::vector<Material> materials{{"Vinyl", 5}, {"Acrylic", 30}, {"Brass", 90}};
  RowTable* table;
  int asked = 0;

 private:
  void Store() {
    materials[static_cast<std::size_t>(table->Selected().value())] = edited_;
    table->Refresh();
  }

  Material edited_;
};

std::string CellOf(ToolRun& run, int row, int column) {
  std::string text;
  run.Do([&] {
    text = FindForm<TMaterialsFm>()
               ->table->model()
               ->index(row, column)
               .data()
               .toString()
               .toStdString();
  });
  return text;
}

TEST(RowTable, EditorsFollowTheSelectedRowAndChangeNoOther) {
  ToolRun run;
  run.Do([] { OpenBeside<TMaterialsFm>(); });
  EXPECT_THROW(run.Set("Name", "x"), StepError);
  run.Set("List", "Acrylic");
  run.Set("Name", "Acrylic, white");
  run.Set("List", "Vinyl");
  EXPECT_EQ(run.Get("Name"), "Vinyl");
  EXPECT_EQ(CellOf(run, 1, 0), "Acrylic, white");
  run.Press("Remove1");
  EXPECT_EQ(CellOf(run, 0, 0), "Acrylic, white");
  EXPECT_THROW(run.Set("Name", "x"), StepError) << "the editors still hold the deleted entry";
}

TEST(RowTable, EnterOpensThePanelAndThenConfirmsOnlyThat) {
  ToolRun run;
  run.Do([] { OpenBeside<TMaterialsFm>(); });
  run.Set("List", "Brass");
  run.Do([] { FindForm<TMaterialsFm>()->table->setFocus(); });
  run.Key("Return");
  EXPECT_EQ(run.Get("Price"), "90.00");
  EXPECT_THROW(run.Set("List", "Vinyl"), StepError);
  run.Key("7");
  run.Key("Return");
  EXPECT_EQ(CellOf(run, 2, 1), "7");
  for (const char* key : {"Return", "Escape"}) run.Key(key);
  EXPECT_EQ(run.Window(), "Zelk - Materials") << "Escape leaves the panel, not the window";
  EXPECT_EQ(CellOf(run, 2, 1), "7");
  run.Key("Space");
  run.Do([] { EXPECT_TRUE(FindForm<TMaterialsFm>()->materials[2].used); });
}

TEST(RowTable, ItsKeysBeginWithTheFirstRow) {
  ToolRun run;
  run.Do([] { OpenBeside<TMaterialsFm>().table->setFocus(); });
  run.Key("Space");
  run.Do([] { EXPECT_TRUE(FindForm<TMaterialsFm>()->materials[0].used); });
}

TEST(RowTable, AsksOnlyForTheRowsInSight) {
  ToolRun run;
  run.Do([] {
    auto& form = OpenBeside<TMaterialsFm>();
    form.materials.resize(100000);
    form.table->Refresh();
    form.table->Select(99999);
    form.grab();
    EXPECT_LT(form.asked, 200);
  });
}

class TDensitiesFm : public TForm {
 public:
  TDensitiesFm() : TForm("Densities") {
    grid = Fill("Grid", new ValueGrid(*this, "Material", "Density", kEditable));
    grid->SetValues({{"Steel", "7850"}, {"Steel", "8000"}});
    Buttons(OK);
  }
  ValueGrid* grid;
};

TEST(ValueGrid, LosesNothingThatIsTyped) {
  ToolRun run;
  run.Do([] {
    ValueGrid& grid = *OpenBeside<TDensitiesFm>().grid;
    const auto type = [&](int row, int column, const char* text) {
      const QModelIndex cell = grid.model()->index(row, column);
      grid.setCurrentIndex(cell);
      grid.edit(cell);
      qobject_cast<QLineEdit*>(grid.indexWidget(cell))->setText(text);
    };
    type(1, 1, "7900");
    grid.Add({"Wood", "0"});
    EXPECT_EQ(grid.Selected(), 2);
    type(2, 1, "1,200");
    grid.Delete(0);
    type(1, 0, "Oak");
    EXPECT_EQ(grid.Values(), (std::vector<NamedValue>{{"Steel", "7900"}, {"Oak", "0"}}));
  });
  EXPECT_EQ(run.Messages(),
            std::vector<std::string>{"error: Type numbers without a thousands separator."});
}

// Else the next number would overwrite it. One that was refused is typed anew.
TEST(ValueGrid, EnterGoesDownAndLeavesTheWindowOpen) {
  ToolRun run;
  run.Do([] {
    ValueGrid& grid = *OpenBeside<TDensitiesFm>().grid;
    grid.setFocus();
    grid.setCurrentIndex(grid.model()->index(0, 1));
  });
  const auto type = [&](std::initializer_list<const char*> keys) {
    for (const char* key : keys) run.Key(key);
  };
  type({"1", "Comma", "2", "3", "4", "Return"});
  run.Do([] {  // These come at once, as over a slow line.
    for (const char key : std::string("42\r43\r")) {
      QKeyEvent event(QEvent::KeyPress, key == '\r' ? int{Qt::Key_Return} : key, {}, QString(key));
      QApplication::sendEvent(QApplication::focusWidget(), &event);
    }
  });
  type({"9", "Escape"});
  ASSERT_EQ(run.Window(), "Zelk - Densities");
  EXPECT_EQ(run.Messages().size(), 1);
  run.Do([] { FindForm<TDensitiesFm>()->grid->Add({"New", "0"}); });
  type({"O", "A", "K", "Return", "7", "Return"});
  run.Do([] {
    EXPECT_EQ(FindForm<TDensitiesFm>()->grid->Values(),
              (std::vector<NamedValue>{{"Steel", "42"}, {"Steel", "43"}, {"oak", "7"}}));
  });
}

TEST(ValueGrid, EnterBeginsTheNextRowWhereTabLeftThisOne) {
  ToolRun run;
  run.Do([] {
    ValueGrid& grid = *OpenBeside<TDensitiesFm>().grid;
    grid.setFocus();
    grid.setCurrentIndex(grid.model()->index(0, 0));
  });
  for (const char* key : {"A", "Tab", "5", "Return", "B", "Tab", "6", "Tab", "7"}) run.Key(key);
  run.Do([] {
    EXPECT_EQ(FindForm<TDensitiesFm>()->grid->Values(),
              (std::vector<NamedValue>{{"a", "5"}, {"b", "7"}}));
  });
}

TEST(ValueGrid, TakesAnAccentedFirstLetter) {
  ToolRun run;
  run.Do([] {
    ValueGrid& grid = *OpenBeside<TDensitiesFm>().grid;
    grid.setFocus();
    grid.setCurrentIndex(grid.model()->index(0, 0));
    QInputMethodEvent accented;
    accented.setCommitString("\u00c9");
    QApplication::sendEvent(&grid, &accented);
  });
  for (const char* key : {"L", "O", "Return"}) run.Key(key);
  run.Do([] { EXPECT_EQ(FindForm<TDensitiesFm>()->grid->Values()[0].name, "\u00c9lo"); });
}

}  // namespace
