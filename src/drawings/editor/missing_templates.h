#pragma once

void gr_tell_missing_templates();  // those of the open drawing's layout that were not found, in one message
