#pragma once

// What the diagrams of this module ask of the others. Each service is null while its module is missing.

#include <memory>
#include <string>
#include <vector>

#include "app/MainWnd.h"
#include "config/FindSettings.h"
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
CodeList SelfGroupStocks(const CString& group);
bool IsSelfGroup(const CString& name);  // an empty name is none

// Shows the message of a result that is not ok; answers whether it was ok.
bool TellFailure(const common::Result& result, HWND owner);

// A text of a table with its one placeholder filled in: such texts are never used as formats.
CString FillIn(CString text, const char* placeholder, const CString& value);

// Hands a message to the windows that follow the diagram's own.
void PostToHost(IRegionNode* node, UINT id, IDrawBaseParam& param, const CString& panel = "");
// Shows a security on a page, or without a page name on the last chart page. `keepList`: Page Down walks the list that
// was handed to the region.
void OpenSecurity(IRegionNode* node, const common::CodeID& code, const CString& page = "", bool keepList = true);
// Tells the other diagrams of the page that this one holds the selection now.
void AnnounceSelection(CDrawBase& diagram);
// Forgets the drawing colours when their settings have changed; answers whether they had.
bool RenewColors();
