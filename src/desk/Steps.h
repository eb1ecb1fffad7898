// The steps of zelkdesk as words of a command line. They are a public interface: scripts rely on
// their names and on what they print.
#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

class ToolRun;

struct Step {
  const char* name;
  const char* argument;  // as the help shows it; null: it takes none
  const char* help;
  void (*perform)(ToolRun& run, const std::string& argument);
};
std::span<const Step> AllSteps();

struct PlannedStep {
  const Step* step;
  std::string argument;

  void Perform(ToolRun& run) const { step->perform(run, argument); }
  std::string Text() const;  // as it was given
};

// Takes a step and its value off the front of the words. Throws StepError for an unknown one.
PlannedStep TakeStep(std::span<const std::string>& words);

// Reads steps as a shell would hand them over: "--tool 26 --set 'Cell width=20' --press OK".
std::vector<PlannedStep> ReadSteps(std::string_view line);
void PerformSteps(ToolRun& run, std::string_view line);

void Print(std::string line);  // as one line: a break in it reads \n
