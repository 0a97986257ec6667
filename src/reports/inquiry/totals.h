#pragma once

int io_display_inquire_phases_dialog();
void io_display_model_size_dialog();
