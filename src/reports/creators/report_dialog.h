#pragma once

int qzDisplayReportDialog();
