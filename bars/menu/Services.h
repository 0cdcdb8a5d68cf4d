#pragma once

class IMainWnd;
class IQXInterfaceMng;

// Services of other modules; null while they are missing.
namespace services {
IMainWnd* MainWnd();
IQXInterfaceMng* Settings();
}  // namespace services
