#pragma once

void wrld_close_model_state();  // releases what views, dialogs and catalogs keep of the open model
