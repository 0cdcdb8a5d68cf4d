/*
 * Gives names to the numbers of user texts, in one enum for each function that looks them up. A
 * number must go to the function of its own enum. The enums are unscoped, so that callers can
 * count on from a first number.
 */
#pragma once

// The numbers of the texts that users read, by the function that knows them.

enum : int {  // QuoteText
    c_indicatorText = 10305,
    c_importFormulasText = 10406,
    c_exportFormulasText = 10407,
    c_overwriteText = 10444,
    c_firstTabText = 10445,
    c_parameterNameText = 10448,
    // The parameter table adds 0 to 3 for its columns, so 10449 to 10452 are all taken.
    c_firstNumberText = 10449,
    c_stockFilterText = 10453,
    c_tradingSystemText = 10454,
    c_colorKLineText = 10455,
    c_faultCaptionText = 10456,
    c_nameExistsText = 10460,
    c_testPassedText = 10461,
    c_faultPlaceText = 10462,
    c_wrongParametersText = 10463,
    c_systemFormulaStaysText = 10468,
    c_formulaFilesText = 10469,
    c_unknownVersionText = 10470,
    c_firstLibraryText = 10471,
    c_wrongPasswordText = 10480,
    c_financeText = 10481,
    c_quotesText = 10482,
    c_notFoundText = 10483,
    c_processingText = 10484,
    c_nothingToExportText = 10485,
    c_countOfExportedText = 10486,
    c_functionCategoryText = 10487,
    c_functionNameText = 10488,
    c_descriptionText = 10489,
    c_noParametersText = 10490,
    c_noIndicatorText = 10492,
    // A format for one int, the place of an unnamed line.
    c_lineNumberText = 10493,
};

enum : int {  // SystemText
    c_hintCaptionText = 10064,
    c_errorText = 10065,
    c_systemText = 10125,
    c_userText = 10126,
};

enum : int {  // LanguageText
    c_dayLineText = 4433,
    c_weekLineText = 4434,
    c_monthLineText = 4435,
    // Follows a count, as in "5" and this text.
    c_minutesText = 4478,
};
