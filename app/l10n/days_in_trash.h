#pragma once

/// So long what was deleted can be recovered. Then it goes for good.
inline constexpr int kDaysInTrash = 30;
