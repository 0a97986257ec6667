#pragma once

struct applView_t;
class selViewFilter_c;

// Whether a view draws an object, as far as its filter has a say. kind, subKind: as the model library counts. filter: null for none.
bool sel_view_filter_accepts(int id, int kind, int subKind, const applView_t& view, selViewFilter_c* filter);
