#pragma once

void od_update_user_attribute_dialog(const char* objectDialog);  // its user-defined attributes show those of the selection
