#pragma once

int defFillComponentIconMenu();  // an entry for each component; 1 when there was one
