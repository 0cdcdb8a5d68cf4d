#pragma once

#include <memory>
#include <vector>

#include "app/Verbs.h"
#include "config/FindSettings.h"
#include "lang/Lexicana.h"
#include "marketdata/ICodePropertyMng.h"

class CWnd;

// What the dialogs of the tools need of the other modules. A module that is missing skips the step that needs it.
namespace tools {

using Securities = std::vector<common::CodeProperty>;

CWnd* ParentOrMain(CWnd* parent);
CWnd* ActiveOrMain();  // the owner for a dialog that another dialog may have asked for

void Tell(const CString& text);
void Tell(const char* literal);     // shown in the user's characters
bool Ask(const CString& question);  // true: yes
bool Ask(const char* literal);

// By its code ("600000", "600000.SH", "600000.SH.stock").
std::shared_ptr<common::CodeProperty> FindSecurityByCode(const std::string& text);
std::shared_ptr<common::CodeProperty> FindSecurityByCodeOrName(const std::string& text);
// One that the code tables do not know keeps its place, without a name.
Securities SecuritiesOf(const std::vector<common::CodeID>& codes);
std::string NameOf(const common::CodeProperty& security);  // its code when it has none
void AppendNew(Securities& list, const Securities& more);  // those that are not there yet

}  // namespace tools
