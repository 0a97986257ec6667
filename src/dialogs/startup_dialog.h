#pragma once

int diaShowStartupDialog();  // unless the user has switched it off; 0
