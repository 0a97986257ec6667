#pragma once

int wrld_invalidate_view_record_cache();  // of the view record that the drawers read; 1
