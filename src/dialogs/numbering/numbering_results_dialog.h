#pragma once

// What a numbering run has changed, in a model that was saved just before it. The user saves the numbers, or takes them back: then the
// model is opened again. Unless he stops the clock they are saved after QZ_NUMBERING_RESULTS_DIALOG_DISPLAY_TIME seconds.

#include <memory>

#include "corpa/model/numbering.h"

void dia_show_numbering_results(std::shared_ptr<numbering::Lock_s>);  // holds the lock until then
void dia_close_numbering_results();                                   // without either: the numbers stay, unsaved
