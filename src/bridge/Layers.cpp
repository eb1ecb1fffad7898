#include "bridge/Layers.h"

ActiveLayer::ActiveLayer(const IVGLayer& layer) : usersLayer_(ActiveDocument().ActiveLayer()) {
  layer.Activate();
}

ActiveLayer::ActiveLayer(std::string_view name) : usersLayer_(ActiveDocument().ActiveLayer()) {
  ActiveDocument().ActivePage().EnsureLayer(name).Activate();
}

ActiveLayer::~ActiveLayer() {
  try {
    usersLayer_.Activate();
  } catch (const HostError&) {
    // The layer or its document is gone, so there is nothing to go back to.
  }
}
