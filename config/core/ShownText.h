#pragma once

#include <tinyxml.h>

#include "platform/text/CString.h"

class CConfigBase;

// On a Hong Kong system the names that the client ships appear in traditional characters; files keep the simplified
// ones.
CString ShownText(const CString& stored);
CString StoredText(const CString& shown);

// What the user wrote is stored and shown as it is: there and back, characters would change. His elements are marked
// for that; one without the mark is of a time when his texts were converted like the client's own.
bool IsAsWritten(const TiXmlElement* element);
CString ShownText(const TiXmlElement* element, const char* attribute);
void WriteText(CConfigBase& file, TiXmlElement* element, const char* attribute, const CString& shown, bool isUsers);
// The child that shows this name.
TiXmlElement* ChildShowing(TiXmlElement* parent, const CString& name);
