#include "base/System.h"

SystemServices& System() {
  static SystemServices services = [] {
    SystemServices bare;  // Until ui/ installs the real ones there is no printer, as tests need it.
    bare.printerNames = [] { return std::vector<std::string>(); };
    return bare;
  }();
  return services;
}
