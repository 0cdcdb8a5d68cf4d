#pragma once

#include "platform/Types.h"

class IQxHtmlQuotePageConfig {
public:
    virtual const char* GetPageText(WORD id, const char* page) = 0;  // null when the page is unknown

protected:
    ~IQxHtmlQuotePageConfig() = default;
};
