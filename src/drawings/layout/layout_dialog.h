#pragma once

int gr_show_layout_dialog();
