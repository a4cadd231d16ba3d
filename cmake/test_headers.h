#include <gtest/gtest.h>

#include <QTest>
// QTest takes these only where a library says that it is there, which none does yet here.
#include <QtTest/qtest_gui.h>
#include <QtTest/qtest_network.h>
