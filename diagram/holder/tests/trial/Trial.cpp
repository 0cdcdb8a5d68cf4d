/*
 * Records what a holder does to its diagrams, so that tests can compare the calls as one line of
 * text. The factory at the end enters each new diagram in a list of living ones, and its
 * destructor takes it out again. All diagrams append to one shared string of notes, which
 * TakeNotes empties. Tests set the public flags of a diagram they have found to decide how it
 * answers.
 */
#include "diagram/holder/tests/trial/Trial.h"

#include <algorithm>
#include <utility>

#include "keyboard/Keyboard.h"
#include "platform/mfc/Mfc.h"

namespace {

std::string s_notes;
// In order of making and not owning: the factory adds, the destructor removes.
std::vector<std::pair<std::string, TrialDiagram*>> s_living;

// Also the names the factory accepts. Draw looks its colour up with at(), which throws for a name
// that is not here.
const std::map<std::string, COLORREF> c_colors{
    {"Red", RGB(200, 0, 0)}, {"Green", RGB(0, 160, 0)}, {"Blue", RGB(0, 0, 200)}, {"Refusing", RGB(9, 9, 9)}};

}  // namespace

std::string trial::TakeNotes() {
    return std::exchange(s_notes, {});
}

TrialDiagram* trial::Find(const std::string& name) {
    // From the back, so of two living diagrams named Red the later one is found.
    for (auto entry = s_living.rbegin(); entry != s_living.rend(); ++entry) {
        if (entry->first == name)
            return entry->second;
    }
    return nullptr;
}

int trial::Living() {
    return static_cast<int>(s_living.size());
}

TrialDiagram::~TrialDiagram() {
    std::erase_if(s_living, [this](const auto& entry) { return entry.second == this; });
}

void TrialDiagram::Note(const std::string& call) {
    s_notes += m_trialName + "." + call + " ";
}

int TrialDiagram::Create(IDrawBaseParam* param) {
    setting = param->GetString("setting", "").Str();
    Note("Create");
    // The diagram named Refusing answers 0, but its Create is noted all the same.
    return m_trialName != "Refusing";
}

int TrialDiagram::UpdateParam(IDrawBaseParam* param) {
    setting = param->GetString("setting", "").Str();
    return 1;
}

void TrialDiagram::SetVisible(BOOL visible) {
    // Compared before the base class gets the call, so one that changes nothing leaves no note.
    if (visible != m_bVisible)
        Note(visible ? "Show" : "Hide");
    CDrawBase::SetVisible(visible);
}

int TrialDiagram::Draw(CDC* dc) {
    dc->FillSolidRect(&m_rect, c_colors.at(m_trialName));
    return 1;
}

int TrialDiagram::DrawOverlay(CDC* dc) {
    if (takesKeys)
        dc->FillSolidRect(m_rect.left, m_rect.top, 5, 5, RGB(255, 255, 255));
    return 1;
}

int TrialDiagram::MouseDown(UINT, CPoint, qxRefMouseMsg*) {
    Note("MouseDown");
    return 1;
}

int TrialDiagram::MouseMove(UINT, CPoint point, qxRefMouseMsg*) {
    pointer = point;
    return 1;
}

int TrialDiagram::OnKey(UINT key, UINT, UINT) {
    Note("Key(" + std::to_string(key) + ")");
    return takesKeys;
}

int TrialDiagram::OnMouseWheel(UINT, short delta, CPoint) {
    Note("Wheel(" + std::to_string(delta) + ")");
    return takesKeys;
}

void TrialDiagram::SetCodeProperty(const common::CodeProperty* code) {
    ++timesTold;
    CDrawBase::SetCodeProperty(code);
}

int TrialDiagram::OnMessage(UINT message, LPARAM value) {
    // The value is a pointer to the security for this message only; it is copied, so it need not
    // outlive the call.
    if (message == KN_STOCK)
        chosen = *reinterpret_cast<const common::CodeProperty*>(value);
    return message == KN_STOCK;
}

int TrialDiagram::GetStockList(common::CodeProperty* current, CCodePropertyArray&) {
    *current = chosen;
    // The caller's security is overwritten even when the answer is 0.
    return isList || !chosen.code.code.empty();
}

int TrialDiagram::GetRequestData(IRequestCollector*, const common::CodeProperty* code, BOOL force) {
    // For code 600000 the note is "Data(600000,force)" when forced, else "Data(600000)".
    Note("Data(" + code->code.code + (force ? ",force)" : ")"));
    return 1;
}

void TrialDiagram::OnLayoutNotify(UINT id, IDrawBaseParam* param) {
    if (id == LAYOUT_PAGE_LEFT && refusesToLeave)
        param->SetString("return", "1");
    // Leaving a page and a change of its security are kept out of the notes, so expected texts
    // need not list them.
    if (id != LAYOUT_PAGE_LEFT && id != LAYOUT_PAGE_STOCK)
        Note("Notify(" + std::to_string(id) + ")");
}

int TrialDiagram::Release() {
    // Noted before the base call, after which the object may be gone.
    Note("Release");
    return CDrawBase::Release();
}

extern "C" TRIAL_API IDrawBase* GetDiagramInstance(const char* name) {
    if (!c_colors.contains(name))
        return nullptr;
    auto* diagram = new TrialDiagram(name);
    s_living.emplace_back(name, diagram);
    return diagram;
}
