#pragma once

#include "platform/text/CString.h"

// Numbers of the compiler's messages.
enum FormulaErrorId {
    ERROR_COMMENT = 2000,
    ERROR_NOT_RIGHT = 2001,
    ERROR_GROUP_RIGHT = 2003,
    ERROR_ABSOLUTE_RIGHT = 2005,
    ERROR_POWER_RIGHT = 2006,
    ERROR_MULTIPLY_RIGHT = 2007,
    ERROR_DIVIDE_RIGHT = 2008,
    ERROR_ADD_RIGHT = 2009,
    ERROR_SUBTRACT_RIGHT = 2010,
    ERROR_COMPARE_RIGHT = 2011,
    ERROR_AND_RIGHT = 2012,
    ERROR_AND_LEFT = 2013,
    ERROR_OR_RIGHT = 2014,
    ERROR_OR_LEFT = 2015,
    ERROR_ASSIGN_RIGHT = 2016,
    ERROR_ASSIGN_LEFT = 2017,
    ERROR_OUTPUT_RIGHT = 2018,
    ERROR_OUTPUT_LEFT = 2019,
    ERROR_COMMA_RIGHT = 2020,
    ERROR_NAME_DIGIT = 2021,
    ERROR_NAME_TWICE = 2022,
    ERROR_NAME_PARAMETER = 2023,
    ERROR_NAME_FUNCTION = 2024,
    ERROR_STRING = 2025,
    ERROR_UNKNOWN_TEXT = 2026,
    ERROR_UNKNOWN_NAME = 2027,
    ERROR_ARGUMENTS = 2028,
    ERROR_STYLE_ORDER = 2031,
    ERROR_SYNTAX = 2032,
    ERROR_REFERENCE = 2033,
    ERROR_TRADING_NAME = 2034,
    ERROR_COLOR = 2035,
    ERROR_OF_SERVERS = 2036,
};

// Where and why a formula does not compile. The range counts bytes of the source, its end excluded.
struct CFormulaError {
    int id = 0;
    int start = -1;
    int end = -1;

    CString GetText() const;
};
