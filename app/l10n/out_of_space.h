#pragma once

/// The headline of a notice that says itself what to do.
inline constexpr char kOutOfSpaceTitle[] = "Your device ran out of space";
/// For whatever a full disk has stopped.
inline constexpr char kOutOfSpace[] = "Your device ran out of space. Free up space and try again.";
