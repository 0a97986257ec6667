#pragma once

// Modify in a dialog below another changes only what that dialog shows.

#include <memory>

struct gr_attr_dialog_t;

const gr_attr_dialog_t& grTopDialog(const gr_attr_dialog_t&);

// The working set of the top dialog. From a dialog below it: a copy that holds what this one shows, with the other check boxes off.
std::shared_ptr<const void> grSetToModify(const gr_attr_dialog_t&);
