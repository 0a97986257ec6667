#pragma once

int diaShowNcDialog();
