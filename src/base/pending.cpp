#include "commands/callback.h"

// Calculator dialog
PENDING_CALLBACK(calc_load_equation_text_cb);
PENDING_CALLBACK(calc_save_equation_text_cb);
PENDING_CALLBACK(calc_exit_cb);
PENDING_CALLBACK(calc_load_values_cb);
PENDING_CALLBACK(calc_save_values_cb);
PENDING_CALLBACK(calc_show_hide_messagescroll);
PENDING_CALLBACK(calc_help_about_cb);
PENDING_CALLBACK(calc_calculate_eq_activ_cb);
PENDING_CALLBACK(calc_add_variable_cb);
PENDING_CALLBACK(calc_clear_eq_cb);
PENDING_CALLBACK(calc_display_type_change_cb);
PENDING_CALLBACK(calc_calculate_eq_cb);
