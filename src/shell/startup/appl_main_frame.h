#pragma once

int applDisplayMainFrame();  // with its toolbars, panels, icon and title, and what else begins with it; 1
