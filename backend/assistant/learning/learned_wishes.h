#pragma once

#include <QByteArrayView>

/// What was learned from the examples in wishes.txt
QByteArrayView learnedWishes();
