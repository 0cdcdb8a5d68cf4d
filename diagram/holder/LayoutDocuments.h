#pragma once

#include <tinyxml.h>

#include <set>
#include <string>

#include "common/CodeID.h"
#include "platform/text/CString.h"

// The documents that describe every page: how it is cut into regions and which diagrams stand there. A file of the
// installation comes before the program's own document, element by element. Both live as long as there is a view.
void LoadLayoutDocuments();
void ReleaseLayoutDocuments();

const TiXmlElement* FindLayoutNode(const CString& path);            // "default/Public/TechAnalysis"
bool BuildLayoutDocument(const CString& path, TiXmlDocument& out);  // false: no such page

// The pages that can be shown. Needs no view, and reads the documents anew.
std::set<std::string> ListPages();

// Funds, blocks and some indices have pages of their own under the name of a view.
CString BuildLayoutPath(const CString& view, const common::CodeID& code);

// The documents' captions are simplified Chinese; a Hong Kong desktop shows traditional.
CString ShownCaption(const char* text);
