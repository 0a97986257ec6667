#pragma once

int diaShowAutoConnectionDialog();  // 1 shown, as all here
int diaShowAutoConnectionSetupDialog();
int diaShowZoveVurazoruSetupDialog();  // defaults of components
