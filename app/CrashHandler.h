#pragma once

#include "platform/text/CString.h"

// A program that crashes writes a dump below bin\Record and starts itself anew only to ask the user, to send the dump
// and to restart.
namespace crash {

void Install();          // on the first thread, before others start
void CoverThisThread();  // gives the thread a stack of its own for the case that its stack is used up
void SetDumpsEnabled(bool enabled);
void SetDialogEnabled(bool enabled);

// What the new process does. The dump is a plain file name.
int Report(const CString& dump, bool ask);
CString ReporterArguments(const CString& dump, const CString& log, const CString& address, bool ask);

}  // namespace crash
