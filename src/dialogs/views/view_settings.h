#pragma once

// The settings of the view dialog, from which new views are made.

#include <memory>

#include "corpa/records/service_records.h"

struct dia_view1_dialog_t;

std::shared_ptr<dia_view1_dialog_t> diaCopyViewSettings();
void diaRestoreViewSettings(const dia_view1_dialog_t&);
int diaMakeViewRecord(applView_t& record, int view);  // a new record for a view of this number; 1
