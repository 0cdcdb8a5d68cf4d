#pragma once

#include <memory>
#include <string>

#include "formula/engine/QuoteDataProvider.h"

// The data center with the servers of the installation's list, connected for the life of this object.
class CQuoteServers {
public:
    CQuoteServers();  // throws std::runtime_error when none can be reached
    ~CQuoteServers();

    std::shared_ptr<IQuoteDataProvider> GetQuotes() const { return m_quotes; }
    common::CodeProperty FindCode(const std::string& text) const;  // 600000.SH

private:
    std::shared_ptr<IQuoteDataProvider> m_quotes;
};
