#pragma once

#include <vector>

// Numbers of the series that formulas read.
enum QuoteField : unsigned short {
    QUOTE_DATE = 1,  // YYYYMMDD
    QUOTE_TIME = 2,  // HHMMSS, 0 from day bars on
    QUOTE_OPEN = 3,
    QUOTE_HIGH = 4,
    QUOTE_LOW = 5,
    QUOTE_CLOSE = 6,
    QUOTE_VOLUME = 7,  // lots
    QUOTE_AMOUNT = 8,
    QUOTE_DDX = 9,  // this one and the next two have no source
    QUOTE_DDY = 10,
    QUOTE_DDZ = 11,
};

// The market data behind a calculation. A single value that is not known is NO_VALUE.
class IQuoteDataInterface {
public:
    virtual const std::vector<double>& GetSeries(unsigned short fieldId) const = 0;
    virtual double GetCapital() = 0;  // circulating shares in lots
    virtual double GetFinance(int id) = 0;
    virtual double GetDynaInfo(int id) = 0;

protected:
    ~IQuoteDataInterface() = default;
};
