#pragma once

/// For whatever a full disk has stopped.
inline constexpr char kOutOfSpace[] = "Your device ran out of space. Free up space and try again.";
