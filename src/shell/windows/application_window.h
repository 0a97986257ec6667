#pragma once

bool applSetMdiMode(bool);  // new windows of views stand inside the main frame; the setting before
