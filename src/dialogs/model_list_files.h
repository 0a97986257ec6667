#pragma once

// The file that lists the models of a folder for the open dialog.

bool diaRecordOpenModel();  // the open model
