#pragma once

// Of the current dialog, which shows what the views of drawings get: fields that others leave no choice about are greyed.
void gr_dv_follow_fields(bool canUnfold);  // only single parts can be unfolded
