#pragma once

#include <optional>
#include <string>

#include "marketdata/ICodePropertyMng.h"

// The code tables as the sessions use them: ICodePropertyMng::instance(), unless a test put its own in place.
ICodePropertyMng& codeTable();
void replaceCodeTable(ICodePropertyMng* table);  // for tests; null ends it

// The identifier under which the servers know the code; none when the code is unknown.
std::optional<common::CodeID> canonicalCode(const common::CodeID& code);

// The identifier of a code text from the wire; empty when it is unknown.
common::CodeID codeFromWire(const std::string& text);
