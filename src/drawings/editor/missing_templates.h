#pragma once

void gr_tell_missing_templates();  // or the layout: what the open drawing asks for and was not found
