#pragma once

// Reference models: read again, and shown as they are now. These complete their changes themselves.

#include <functional>
#include <string>

#include "corpa/model/model.h"

void diaRedrawReferenceModel(int id);  // with the objects in it that the model knows

void cmdTellMissingReferenceFiles();   // names the files that are out of reach
void cmdTellChangedReferenceFiles();   // those that are not as the model was saved with them
void cmdReadReplacedReferenceFiles();  // those that somebody has replaced since they were read; it names them, and those that views could
                                       // not show

void cmdAddReferenceListener(std::function<void()>);  // called when some have been read again

int cmdRefreshAllReferenceModels();                // 1
bool cmdRefreshReferenceModels(const Ids_t& ids);  // false: none of them is one
