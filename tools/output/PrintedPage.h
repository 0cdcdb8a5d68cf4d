#pragma once

#include "platform/gdi/Picture.h"
#include "tools/Utilane.h"

// One sheet of A4 across with title, view and footer. It is a picture, so the view may go while it is looked at.
CxImage DrawPrintedPage(IPrintFrameNotify& view);

// Asks for the printer first.
void PrintPage(const CxImage& page, CWnd* parent);
