#include "base/TypeName.h"

#include <cxxabi.h>

#include <cstdlib>

std::string TypeName(const std::type_info& type) {
  int status = 0;
  char* const readable = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
  const std::string name = readable ? readable : type.name();
  std::free(readable);
  const std::size_t scope = name.rfind("::");
  return scope == std::string::npos ? name : name.substr(scope + 2);
}
