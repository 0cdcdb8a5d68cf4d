// What the plug-in manager calls.

#include "outside/journa/LogScope.h"
#include "platform/mfc/App.h"
#include "trade/Account.h"
#include "trade/channel/Core.h"
#include "trade/channel/OrderixObj.h"

namespace {

class COrderixApp : public CWinApp {};

COrderixApp g_app;

}  // namespace

int InitEntity() {
    const LogScope scope(orderixLog, "InitEntity");
    if (!GetOrderix())
        new COrderixObj;  // it is GetOrderix() until its Destroy
    return 1;
}

int UninitEntity() {
    const LogScope scope(orderixLog, "UninitEntity");
    if (IOrderixObj* core = GetOrderix())
        core->Destroy();
    return 1;
}

void* GetServiceObject(const char*, void*) {
    return GetOrderix();
}

// The lines close first: that ends every wait, and nothing can be sent by those who hear of it.
int OnFrameNotify(int code) {
    constexpr int c_frameClosing = 1;
    const LogScope scope(orderixLog, "OnFrameNotify", "%d", code);
    if (IOrderixObj* core = GetOrderix(); core && code == c_frameClosing) {
        core->GetAccountMng()->StopAll();
        core->ShutdownBizEngine();
    }
    return 1;
}
