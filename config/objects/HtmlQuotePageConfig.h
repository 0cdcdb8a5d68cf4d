#pragma once

#include "config/HtmlQuotePageConfig.h"

// Nothing fills the table of quote pages.
class CQxHtmlQuotePageConfig final : public IQxHtmlQuotePageConfig {
public:
    const char* GetPageText(WORD, const char*) override { return nullptr; }
};
