// Class names as the program's text has them: they name settings folders and errors.
#pragma once

#include <string>
#include <typeinfo>

std::string TypeName(const std::type_info& type);  // without namespaces
