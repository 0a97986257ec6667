#pragma once

// Names of cross sections. They become the prefix of profile names, with dimensions behind them: one to eight letters.

#include <string>

enum edobNameFault_e {
    edobNameFine,
    edobNameEmpty,
    edobNameTooLong,
    edobNameTaken,
    edobNameHasSeparator,  // between two dimensions: QZ_PARAMETRIC_PROFILE_SEPARATOR
    edobNameHasOthers,     // than letters
    edobNameOfDefinition   // a parametric profile has it
};

bool edobIsValidNewCrossSectionName(const std::string& name, int& fault);
bool edobNameContainsParametricSeparator(const std::string& name, int& fault);
void diaShowProfileNameMessage(int fault);
