#pragma once

int diaShowPickTypesDialog();  // the snap grid of drawings. 0
