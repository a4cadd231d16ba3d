/*
 * Pins down the bytes that cross the bridge in both directions. The first test encodes real
 * operations and compares their arguments as hex, the second feeds hand-written answers to
 * `openReply`, and the last checks the ids of the operation table. A failure here means that the
 * two sides would misread each other.
 */
#include "bridge/calls/call.h"

#include <gtest/gtest.h>

#include "bridge/operations/operation_table.h"

namespace {

template <class Operation, class... Values>
QByteArray bytesOf(const EngineHandle* receiver, const Values&... values) {
  WireBuffer buffer{.resize = [](quint8* bytes, qint32, qint32 capacity) {
    return static_cast<quint8*>(std::realloc(bytes, capacity));
  }};
  encodeCall<Operation>(WireEncoder(buffer), receiver, values...);
  QByteArray bytes(reinterpret_cast<const char*>(buffer.bytes), buffer.length);
  std::free(buffer.bytes);
  return bytes.toHex(' ');
}

// Both sides follow the table, so only the bytes show an option or an argument in the wrong place.
TEST(EngineCallBytes, StandInTheOrderOfTheWire) {
  // Counting does nothing here, as address 5 is no object that could hold a count.
  const HandleCounts uncounted{[](void*) {}, [](void*) {}};
  const EngineHandle handle(5, 0, uncounted);
  const QString a = QStringLiteral("a"), b = QStringLiteral("b"), c = QStringLiteral("c");
  const std::optional<QString> none;
  const WireList<QString> empty;
  const QByteArray abc = "01 00 00 00 61 01 00 00 00 62 01 00 00 00 63 ";
  const QByteArray address = "05 00 00 00 00 00 00 00";

  EXPECT_EQ(bytesOf<editor_operation::saveProject>(&handle), address);
  // 2000 is 0x7d0 and goes out with the lowest byte first, after the 8 bytes of the address.
  EXPECT_EQ(bytesOf<editor_operation::quiesceDetectors>(&handle, 2000u), address + " d0 07 00 00");
  // The first three zeros after "c" are reserved options. Then comes 01 for a value that is
  // present, its length 1 and 61; the last three zeros are the absent values.
  EXPECT_EQ(bytesOf<editor_operation::importRecording>(nullptr, a, b, c, std::optional(a), none, none,
                                                       std::optional<PrecomputedMusic>()),
            abc + "00 00 00 01 01 00 00 00 61 00 00 00");
  EXPECT_EQ(bytesOf<editor_operation::loadProject>(nullptr, a, b, c, empty, empty, none, none, none, none,
                                                   none, std::optional(b)),
            abc + "00 00 00 00 00 00 00 00 00 00 00 00 00 00 00 01 01 00 00 00 62");
  // Two reserved options show up: the 00 between 61 and the 01 that announces "b", and the 00 at
  // the very end, after the last argument.
  EXPECT_EQ(bytesOf<editor_operation::treatBreath>(&handle, quint64(1), quint64(2), a, std::optional(b),
                                                   quint64(3)),
            address +
                " 01 00 00 00 00 00 00 00 02 00 00 00 00 00 00 00 01 00 00 00 61 00 01 01 00 00 00 62 "
                "03 00 00 00 00 00 00 00 00");
  EXPECT_EQ(bytesOf<engine_operation::takeLastPanic>(nullptr), "");
}

TEST(EngineAnswer, IsReadByItsStatus) {
  // Gives the text of what `openReply` throws, or "none" when the answer opens normally.
  auto failure = [](const char* hex) -> QString {
    QByteArray bytes = QByteArray::fromHex(hex);
    try {
      openReply(reinterpret_cast<const quint8*>(bytes.constData()), qint32(bytes.size()),
                OperationError::CanFail, nullptr);
    } catch (const std::exception& error) {
      return QString::fromUtf8(error.what());
    }
    return QStringLiteral("none");
  };
  EXPECT_EQ(failure("00"), QStringLiteral("none"));
  EXPECT_EQ(failure("01 01000000 61"), QStringLiteral("EngineException(a)"));
  EXPECT_TRUE(failure("02").contains(u"closed a stream"));
  EXPECT_EQ(failure("03 01000000 62"), QStringLiteral("EnginePanicException(b)"));
  EXPECT_EQ(failure("04"), QStringLiteral("Unsupported message (action=4)"));
  EXPECT_TRUE(failure("").contains(u"too early"));
}

TEST(OperationTable, HasEveryOperationOnce) {
  QSet<int> ids;
  // The dispatch keeps its entries by id, so of two operations with the same id the later would
  // replace the earlier, and ids from the limit upwards are turned away as unknown.
  for (const OperationInfo* operation : allOperations()) {
    EXPECT_FALSE(ids.contains(operation->id)) << operation->name;
    ids << operation->id;
    EXPECT_LT(operation->id, operationIdLimit);
  }
  // With an empty table the loop above would pass without checking anything.
  EXPECT_FALSE(ids.isEmpty());
}

}  // namespace
