#pragma once

class IQXInterfaceMng;

// Services of other modules; null while they are missing.
namespace services {
IQXInterfaceMng* Settings();
}  // namespace services
