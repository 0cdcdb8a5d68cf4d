#pragma once

#include <map>
#include <string>
#include <vector>

#include "diagram/foundation/DrawBase.h"

#define TRIAL_API __attribute__((visibility("default")))

// A diagram of the test module: a plain rectangle. Its name in the layout is its colour.
class TRIAL_API TrialDiagram : public CDrawBase {
public:
    explicit TrialDiagram(const std::string& name) : m_trialName(name) {}
    ~TrialDiagram() override;

    int Create(IDrawBaseParam* param) override;
    int UpdateParam(IDrawBaseParam* param) override;
    void SetVisible(BOOL visible) override;
    int Draw(CDC* dc) override;
    int DrawOverlay(CDC* dc) override;  // a white spot at its corner, once it takes keys
    int MouseDown(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int MouseMove(UINT flags, CPoint point, qxRefMouseMsg*) override;
    int OnKey(UINT key, UINT repeat, UINT flags) override;
    int OnMouseWheel(UINT flags, short delta, CPoint point) override;
    void SetCodeProperty(const common::CodeProperty* code) override;
    int OnMessage(UINT message, LPARAM value) override;  // a typed security is chosen
    int GetStockList(common::CodeProperty* current, CCodePropertyArray& list) override;
    int GetRequestData(IRequestCollector* collector, const common::CodeProperty* code, BOOL force) override;
    void OnLayoutNotify(UINT id, IDrawBaseParam* param) override;
    int Release() override;

    std::string setting;  // the parameter "setting"
    bool takesKeys = false;
    bool refusesToLeave = false;
    common::CodeProperty chosen;  // in a list; none at first
    bool isList = false;          // answers also without a chosen one
    CPoint pointer;               // at the last move
    int timesTold = 0;            // of a security of the page

private:
    void Note(const std::string& call);
    const std::string m_trialName;
};

namespace trial {

// What the diagrams heard since the last call: "Red.Create Red.Data(600000,1) ..."
TRIAL_API std::string TakeNotes();
TRIAL_API TrialDiagram* Find(const std::string& name);  // the last one made; null when it is gone
TRIAL_API int Living();

}  // namespace trial
