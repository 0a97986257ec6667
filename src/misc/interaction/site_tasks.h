#pragma once

// Tasks of the site manager. 0

int task_create();
int task_add_selected();
int task_remove_selected();
int task_select_related();
