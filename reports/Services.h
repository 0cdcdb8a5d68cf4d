#pragma once

// What the diagrams of this module ask of the others. Each service is null while its module is missing.

#include <memory>
#include <string>
#include <vector>

#include "app/Verbs.h"
#include "config/FindSettings.h"
#include "diagram/foundation/DiagramVerbs.h"
#include "diagram/foundation/DrawBase.h"
#include "lang/Lexicana.h"
#include "marketdata/ICodePropertyMng.h"
#include "outside/journa/QXLoggerWrapper.h"

class IUtilane;

inline constinit CQXLoggerWrapper g_logger("Gridora");

using CodeList = std::vector<common::CodeID>;

HWND MainWindow();
IUtilane* Tools();

CCodePropertyArray PropertiesOf(const CodeList& codes);  // without the unknown ones

std::vector<std::string> SelfGroupNames();
bool AreSelfGroupsKnown();  // not before the server has told them
CodeList SelfGroupStocks(const CString& group);
bool IsSelfGroup(const CString& name);  // an empty name is none

// Shows the message of a result that is not ok; answers whether it was ok.
bool TellFailure(const common::Result& result, HWND owner);

// Tells the other diagrams of the page that this one holds the selection now.
void AnnounceSelection(CDrawBase& diagram);
// Forgets the drawing colours when their settings have changed; answers whether they had.
bool RenewColors();
