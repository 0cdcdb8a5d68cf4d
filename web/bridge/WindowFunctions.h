#pragma once

#include "platform/web/WebPage.h"

// The functions on the window object of every page of the service.
std::vector<CString> WindowFunctionNames();
web::Value CallWindowFunction(const CString& function, const web::Values& arguments);

// An argument that is missing reads as an empty text, or 0.
inline web::Value ArgumentAt(const web::Values& arguments, size_t index) {
    return index < arguments.size() ? arguments[index] : web::Value();
}
