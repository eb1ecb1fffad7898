/*
 * Turns the words of a command line into calls of a ToolRun. The table kSteps ties the name of a
 * step to its help and to the function that performs it. TakeStep looks a name up there and pairs
 * it with its value, ReadSteps does so until a line is used up, and PerformSteps then runs the
 * plan in order. The small functions before the table take a value apart and answer a malformed
 * one with a StepError, while ToolRun does the work. What a step reports goes out through Print,
 * so that one record stays one line.
 */
#include "desk/Steps.h"

#include <algorithm>
#include <cstdio>
#include <optional>

#include "base/Numbers.h"
#include "base/Utf8.h"
#include "desk/MainWindow.h"
#include "desk/ToolRun.h"

// Replaces "\r\n", "\r" and "\n" alike by a backslash and an n, so "a\r\nb" comes out as a\nb on
// one line. The search goes on 2 characters later, just behind the text put in.
void Print(std::string line) {
  for (std::size_t at = 0; (at = line.find_first_of("\r\n", at)) != std::string::npos; at += 2) {
    const bool both = line.compare(at, 2, "\r\n") == 0;
    line.replace(at, both ? 2 : 1, "\\n");
  }
  std::printf("%s\n", line.c_str());
  // Output to a pipe is buffered in blocks. Without the flush, a program that reads along would
  // get the line late.
  std::fflush(stdout);
}

namespace {

// Parts the text at the first separator only; later ones stay in the second half. Either half may
// be empty, but a missing separator is a StepError.
std::pair<std::string, std::string> SplitAt(const std::string& text, char separator) {
  const std::size_t at = text.find(separator);
  if (at == std::string::npos) throw StepError(std::string("A \"") + separator + "\" is missing.");
  return {text.substr(0, at), text.substr(at + 1)};
}

int Whole(const std::string& text) {
  const std::optional<int> number = ReadInteger(text);
  if (!number) throw StepError("\"" + text + "\" is no whole number.");
  return *number;
}

// Reads exactly `count` numbers or throws.
std::vector<double> Numbers(std::string_view text, std::size_t count) {
  const std::vector<std::string> parts = SplitText(text, ',');
  std::vector<double> numbers;
  for (const std::string& part : parts) {
    if (const std::optional<double> number = ReadNumber(part)) numbers.push_back(*number);
  }
  // Unreadable parts were dropped above, so both sizes count. With a count of 2, "1,x,2" leaves 2
  // numbers but has 3 parts, and "1,x" has 2 parts but leaves 1 number.
  if (numbers.size() != count || parts.size() != count) {
    throw StepError("It takes " + std::to_string(count) + " numbers with commas between.");
  }
  return numbers;
}

// "26:3" starts tool 26 with the sub-index 3; "26" alone leaves the sub-index to the default of
// ToolRun::Tool.
void StartTool(ToolRun& run, const std::string& tool) {
  const std::size_t colon = tool.find(':');
  if (colon == std::string::npos) return run.Tool(Whole(tool));
  run.Tool(Whole(tool.substr(0, colon)), Whole(tool.substr(colon + 1)));
}

void Click(ToolRun& run, const std::string& given) {
  std::string place = given;
  // Which keys are held makes no difference to any tool.
  for (const std::string key : {",shift", ",ctrl"}) {
    // The last word has to go first: "10,20,ctrl,shift" loses ",shift", then ",ctrl", and "10,20"
    // is left for Numbers.
    if (place.ends_with(key)) place.resize(place.size() - key.size());
  }
  const std::vector<double> point = Numbers(place, 2);
  run.ClickPage(point[0], point[1]);
}

void Drag(ToolRun& run, const std::string& corners) {
  const std::vector<double> point = Numbers(corners, 4);
  run.DragPage(point[0], point[1], point[2], point[3]);
}

// With no tool's window open, the picture shows the desk itself.
void Shoot(ToolRun& run, const std::string& file) {
  if (!run.Window().empty()) return run.Shot(file);
  std::unique_ptr<MainWindow> window;
  // Widgets may be made and used only in the windows' thread, hence the calls of Do. Showing and
  // painting are separate ones, because Do returns when the windows wait for input again: by then
  // the events that show() set off have been handled.
  run.Do([&] {
    window = std::make_unique<MainWindow>();
    window->show();
  });
  run.Do([&] {
    window->View().repaint();
    window->View().FinishPainting();
  });
  run.Shot(file);
  run.Do([&] { window.reset(); });
}

// "NAME=X,Y[,X2,Y2][,right]..." in a preview, or "NAME[ROW,COL][=double]" in a table.
void UseMouse(ToolRun& run, const std::string& text) {
  // Without a "=" the whole text is the control, since substr takes npos as "to the end", and the
  // use stays a plain left click.
  const std::size_t equals = text.find('=');
  const std::string control = text.substr(0, equals);
  MouseUse use;
  std::vector<double> numbers;
  if (equals != std::string::npos) {
    // Numbers and words may be mixed in any order; the numbers keep theirs.
    // "Preview=10,20,30,40,right" gives four numbers and sets `right`.
    for (const std::string& word : SplitText(text.substr(equals + 1), ',')) {
      if (const std::optional<double> number = ReadNumber(word)) {
        numbers.push_back(*number);
      } else if (word == "right") {
        use.right = true;
      } else if (word == "double") {
        use.twice = true;
      } else if (word == "ctrl") {
        use.ctrl = true;
      } else if (word == "move") {
        use.onlyMove = true;
      } else {
        throw StepError("\"" + word + "\" is nothing that the mouse can do.");
      }
    }
  }
  // A name that ends in "]" is a cell only when no numbers follow. With numbers it is handled as a
  // preview.
  if (control.ends_with(']') && numbers.empty()) return run.MouseOnCell(control, use);
  if (numbers.size() != 2 && numbers.size() != 4) {
    throw StepError("It takes 2 or 4 numbers with commas between, or a cell: NAME[ROW,COL].");
  }
  // The first pair is where the mouse goes down, the second where the drag ends.
  if (numbers.size() == 4) use.dragTo = TNodeSimple{numbers[2], numbers[3]};
  run.Mouse(control, {numbers[0], numbers[1]}, use);
}

void Get(ToolRun& run, const std::string& name) {
  // The front window decides which form is printed: a table gives its bare rows, anything else one
  // line NAME=value.
  if (!run.IsTable(name)) return Print(name + '=' + run.Get(name));
  for (const std::string& row : run.Table(name)) Print(row);
}

void SelectNodes(ToolRun& run, const std::string& text) {
  const auto [shape, numbers] = SplitAt(text, '=');
  std::vector<int> nodes;
  // "Curve=" is allowed and passes on an empty list of nodes.
  if (!numbers.empty()) {
    for (const std::string& number : SplitText(numbers, ',')) nodes.push_back(Whole(number));
  }
  run.SelectNodes(shape, nodes);
}

void SelectText(ToolRun& run, const std::string& text) {
  // "Title=6,11" is parted twice: at "=" into the shape and "6,11", then at the comma into the two
  // places.
  const auto [shape, range] = SplitAt(text, '=');
  const auto [from, to] = SplitAt(range, ',');
  run.SelectText(shape, Whole(from), Whole(to));
}

void LayGuideline(ToolRun& run, const std::string& text) {
  const auto [axis, number] = SplitAt(text, '=');
  const std::optional<double> position = ReadNumber(number);
  if (!position || !(SameName(axis, "x") || SameName(axis, "y"))) {
    throw StepError("It takes x= or y= and a number.");
  }
  // A guideline at a fixed x is the vertical one, so "x=50" becomes Guide(true, 50).
  run.Guide(SameName(axis, "x"), *position);
}

void PrintClipboard(ToolRun& run) {
  std::string text = run.Clipboard();
  // Without the "\r" and one final "\n", each line of the text is printed as a line of its own.
  // "a\r\nb\r\n" becomes "a\nb" and prints two lines; the final break would otherwise leave an
  // empty piece at the end. An empty clipboard prints nothing.
  std::erase(text, '\r');
  if (text.empty()) return;
  if (text.ends_with('\n')) text.pop_back();
  for (const std::string& line : SplitText(text, '\n')) Print(line);
}

void LetFail(ToolRun& run, const std::string& call) {
  const std::size_t colon = call.find(':');
  // "Move:3" refuses the third call from now on; "Move" alone means the next one.
  run.Fail(call.substr(0, colon), colon == std::string::npos ? 1 : Whole(call.substr(colon + 1)));
}

// Blanks part the words, except between single quotes.
std::vector<std::string> WordsOf(std::string_view line) {
  std::vector<std::string> words;
  bool inWord = false, quoted = false;
  for (const char letter : line) {
    const bool parts = letter == ' ' && !quoted;
    // A word begins at the first letter after a blank, so several blanks in a row make no empty
    // words. A quote begins one too, which is why '' gives an empty word.
    if (!parts && !inWord) words.emplace_back();
    inWord = !parts;
    // Quotes switch the meaning of blanks and are not kept: 'Cell width=20' becomes the one word
    // Cell width=20.
    if (letter == '\'') {
      quoted = !quoted;
    } else if (inWord) {
      words.back() += letter;
    }
  }
  return words;
}

// A new step is a new row: TakeStep and AllSteps both work from this table. Where the argument is
// null, the function is called with an empty string. Names have to be unique, because the search
// stops at the first match.
const Step kSteps[] = {
    {"--select", "all|none|NAME,...",
     "select shapes of the open page in this order, by name or as @ID",
     [](ToolRun& run, const std::string& names) { run.Select(names); }},
    {"--nodes", "SHAPE=1,3", "select a curve and these of its nodes", SelectNodes},
    {"--text", "SHAPE=FROM,TO",
     "select a text and mark its characters between two places, counted from 0:\n"
     "6,11 marks World in Hello World",
     SelectText},
    {"--do", "COMMAND", "choose a command of the desk's menus, such as Ungroup",
     [](ToolRun& run, const std::string& name) { run.Command(name); }},
    {"--page", "N", "open a page, counted from 1",
     [](ToolRun& run, const std::string& number) { run.Page(Whole(number)); }},
    {"--guide", "x=MM|y=MM", "lay a vertical or a horizontal guideline", LayGuideline},
    {"--tool", "ID[:SUB]", "start a tool of the plug-in", StartTool},
    {"--window", "CAPTION[#N]", "bring another open window to the front",
     [](ToolRun& run, const std::string& caption) { run.Raise(caption); }},
    {"--set", "NAME=VALUE",
     "change a control of the window in front: type a text, choose an item by its\n"
     "text or as #2, tick with 1 and 0, turn to a tab. NAME[ROW,COL] is a cell of a\n"
     "list or table, counted from 1",
     [](ToolRun& run, const std::string& text) {
       // Only the first "=" parts name and value, so a value may contain others: "Note=a=b" sets
       // Note to "a=b".
       const auto [name, value] = SplitAt(text, '=');
       run.Set(name, value);
     }},
    {"--press", "NAME", "press a button or choose a menu item, by name or caption",
     [](ToolRun& run, const std::string& name) { run.Press(name); }},
    {"--key", "NAME", "press a key, such as Escape or Ctrl+A",
     [](ToolRun& run, const std::string& name) { run.Key(name); }},
    {"--mouse", "NAME=X,Y[,X2,Y2][,HOW]",
     "click or drag in a preview, in the mm of its picture; NAME[ROW,COL][=HOW]\n"
     "clicks on a cell. HOW: right, double, ctrl, move",
     UseMouse},
    {"--answer", "TEXT",
     "the answer for the next message, input box or file dialog: Yes, No, OK,\n"
     "Cancel, or a text",
     [](ToolRun& run, const std::string& text) { run.Answer(text); }},
    {"--click", "X,Y[,ctrl][,shift]", "the next click that a tool asks for on the page, in mm",
     Click},
    {"--drag", "X1,Y1,X2,Y2", "the next drag that a tool asks for on the page, in mm", Drag},
    {"--get", "NAME",
     "print NAME=value of a control of the window in front, or of a cell; of a\n"
     "whole table its rows, with tabs between the cells",
     Get},
    {"--controls", nullptr,
     "print name, kind, value and state of every control of the window in front,\n"
     "separated by tabs",
     [](ToolRun& run, const std::string&) {
       for (const std::string& control : run.Controls()) Print(control);
     }},
    {"--shot", "FILE.png", "save a picture of the window in front", Shoot},
    {"--undo", "N", "undo steps, empty ones included",
     [](ToolRun& run, const std::string& steps) { run.Undo(Whole(steps)); }},
    {"--redo", "N", "redo steps",
     [](ToolRun& run, const std::string& steps) { run.Redo(Whole(steps)); }},
    {"--steps", nullptr, "print the names of the undo steps, newest first",
     [](ToolRun& run, const std::string&) {
       for (const std::string& step : run.Steps()) Print(step);
     }},
    {"--shapes", nullptr, "print every shape, front to back, as one JSON object a line",
     [](ToolRun& run, const std::string&) {
       for (const std::string& shape : run.Shapes()) Print(shape);
     }},
    {"--clipboard", nullptr, "print the text on the clipboard",
     [](ToolRun& run, const std::string&) { PrintClipboard(run); }},
    {"--seed", "N", "fix the random numbers",
     [](ToolRun& run, const std::string& seed) { run.Seed(Whole(seed)); }},
    {"--fail", "OPERATION[:N]",
     "let the n-th next call of an operation of the drawing fail, such as Move;\n"
     "* counts the calls of all operations",
     LetFail},
    {"--save", "FILE", "write the drawing, as .svg, .png or .cmx",
     [](ToolRun& run, const std::string& file) { run.Save(file); }},
};

}  // namespace

std::span<const Step> AllSteps() { return kSteps; }

std::string PlannedStep::Text() const {
  return argument.empty() ? step->name : std::string(step->name) + ' ' + argument;
}

// The words must not be empty. The word after a step that takes a value is its value whatever it
// looks like, even when it starts with "--". The span moves on only after both checks, so it is
// unchanged when this throws.
PlannedStep TakeStep(std::span<const std::string>& words) {
  const std::string& name = words.front();
  const auto step = std::ranges::find_if(kSteps, [&](const Step& one) { return name == one.name; });
  if (step == std::end(kSteps)) {
    throw StepError("There is no step " + name + " (see zelkdesk --help).");
  }
  if (step->argument && words.size() < 2) throw StepError(name + " needs a value.");
  // The plan copies the value, as the words that ReadSteps works on are gone when it returns. The
  // pointer to the step stays good, since kSteps lives as long as the program.
  PlannedStep planned{step, step->argument ? words[1] : ""};
  words = words.subspan(step->argument ? 2 : 1);
  return planned;
}

std::vector<PlannedStep> ReadSteps(std::string_view line) {
  const std::vector<std::string> all = WordsOf(line);
  std::vector<PlannedStep> steps;
  // TakeStep uses up one or two words or throws, so the loop comes to an end.
  for (std::span<const std::string> words = all; !words.empty();) steps.push_back(TakeStep(words));
  return steps;
}

void PerformSteps(ToolRun& run, std::string_view line) {
  // The whole line is read before the first step runs, so an unknown step at its end keeps the
  // earlier ones from being performed. The values are checked later, each when its own step is
  // reached.
  for (const PlannedStep& step : ReadSteps(line)) step.Perform(run);
}
