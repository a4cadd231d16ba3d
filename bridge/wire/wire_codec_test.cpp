#include "bridge/wire/wire_codec.h"

#include <gtest/gtest.h>

#include "bridge/records/composition_records.h"
#include "bridge/records/project_records.h"
#include "bridge/records/separation_records.h"
#include "bridge/records/transcript_records.h"

namespace {

quint8* resizeBytes(quint8* bytes, qint32, qint32 capacity) {
  return static_cast<quint8*>(std::realloc(bytes, capacity));
}

template <class... Values>
QByteArray encoded(const Values&... values) {
  WireBuffer buffer{.resize = resizeBytes};
  WireEncoder encoder(buffer);
  (encoder.put(values), ...);
  QByteArray bytes(reinterpret_cast<const char*>(buffer.bytes), buffer.length);
  std::free(buffer.bytes);
  return bytes;
}

template <class T>
T decoded(const QByteArray& bytes) {
  return WireDecoder(reinterpret_cast<const quint8*>(bytes.constData()), bytes.size()).get<T>();
}

template <class T>
void expectBytes(const T& value, const char* hex) {
  EXPECT_EQ(encoded(value).toHex(' ').toUpper(), hex);
  EXPECT_EQ(encoded(decoded<T>(QByteArray::fromHex(hex))), encoded(value));
}

TEST(WireCodec, ValuesHaveTheirBytes) {
  expectBytes(QStringLiteral("abc"), "03 00 00 00 61 62 63");
  expectBytes(QString(), "00 00 00 00");
  expectBytes(QStringLiteral("é"), "02 00 00 00 C3 A9");
  expectBytes(QStringLiteral("\uFEFF𝄞"), "07 00 00 00 EF BB BF F0 9D 84 9E");
  expectBytes(std::optional<QString>(), "00");
  expectBytes(std::optional(QStringLiteral("ab")), "01 02 00 00 00 61 62");
  expectBytes(WireList<QString>{QStringLiteral("a"), QStringLiteral("bc")},
              "02 00 00 00 01 00 00 00 61 02 00 00 00 62 63");
  expectBytes(WireList<quint16>{1, 0xFFFE}, "02 00 00 00 01 00 FE FF");
  expectBytes(true, "01");
  expectBytes(quint32(2000), "D0 07 00 00");
  expectBytes(1.0, "00 00 00 00 00 00 F0 3F");
  expectBytes(0.1f, "CD CC CC 3D");
  expectBytes(quint64(0xFFFFFFFFFFFFFFFE), "FE FF FF FF FF FF FF FF");
  expectBytes(ImportProgress{5, 10}, "05 00 00 00 00 00 00 00 0A 00 00 00 00 00 00 00");
  expectBytes(QByteArray("\0\xFF", 2), "02 00 00 00 00 FF");
}

TEST(WireCodec, AnyByteButZeroIsTrue) { EXPECT_TRUE(decoded<bool>("\x02")); }

TEST(WireCodec, TheLastEntryOfAKeyHolds) {
  auto map = decoded<WireMap>(QByteArray::fromHex("02000000 0100000061 0100000062 0100000061 0100000063"));
  EXPECT_EQ(map.entries(), (QMap<QString, QString>{{QStringLiteral("a"), QStringLiteral("c")}}));
}

TEST(WireCodec, BytesThatHoldNoValueAreRefused) {
  EXPECT_EQ(decoded<SavedFileType>(QByteArray::fromHex("07000000")), SavedFileType::compositionStates);
  EXPECT_THROW(decoded<SavedFileType>(QByteArray::fromHex("08000000")), WireError);
  EXPECT_THROW(decoded<SavedFileType>(QByteArray::fromHex("FFFFFFFF")), WireError);
  EXPECT_THROW(decoded<QString>(QByteArray::fromHex("02000000C361")), WireError);
  EXPECT_THROW(decoded<QString>(QByteArray::fromHex("02000000 61C3")), WireError);  // cut inside a character
  EXPECT_THROW(decoded<QString>(QByteArray::fromHex("0400000061")), WireError);
  EXPECT_THROW(decoded<WireList<QString>>(QByteArray::fromHex("FFFFFFFF")), WireError);
  EXPECT_THROW(decoded<WireList<GroupInfo>>(QByteArray::fromHex("FFFFFF7F00")), WireError);
}

TEST(WireCodec, MembersHaveNames) {
  EXPECT_EQ(memberName(StemCacheState::filling), QStringLiteral("filling"));
  EXPECT_EQ(memberName(ApiEditStatus::delete_), QStringLiteral("delete"));
  EXPECT_EQ(memberName(HistoryEntryKind::other), QStringLiteral("other"));
}

TEST(WireList, IsEqualToItsCopyAndToNoOther) {
  GroupInfo group{.groupId = 1};
  WireList<GroupInfo> list{group};
  WireList<GroupInfo> copy = list;
  EXPECT_EQ(list, copy);
  EXPECT_NE(list, WireList<GroupInfo>{group});
  EXPECT_EQ(WireList<GroupInfo>(), WireList<GroupInfo>());
}

}  // namespace
