#pragma once

void diaLoadStandardOptionsForModel(
    bool isForced);  // the options dialog's file "standard"; forced: also for a model with options of its own
