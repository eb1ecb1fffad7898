// The drawings in examples/, wherever a test is started.
#pragma once

#include <string>

std::string Example(const std::string& file);  // its path
