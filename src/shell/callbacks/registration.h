#pragma once

// Hands the system's callback objects, its options and its idle table to the other libraries, once, before a model is opened.

bool applRegisterCommonLibrary();
bool applRegisterModelLibrary();  // with the catalogs
bool applRegisterDrawingsLibrary();
bool applRegisterAnalysisLibrary();

void applSetConcreteLabelOption();  // the word "Concrete" in the user's language, as an option; once texts are there
