#include "messaging/base/Cipher.h"

#include <gtest/gtest.h>

TEST(Cipher, IsWhatPeersSpeak)
{
    // The first AES-256 example of FIPS 197, with a block of padding after it.
    const QByteArray key = QByteArray::fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
    const QByteArray plain = QByteArray::fromHex("00112233445566778899aabbccddeeff");
    const QByteArray enciphered = CPAES256EncryptWithKey(plain, key).value();
    EXPECT_EQ(enciphered.first(16).toHex(), "8ea2b7ca516745bfeafc49904b496089");
    EXPECT_EQ(enciphered.size(), 32);
    EXPECT_EQ(CPAES256DecryptWithKey(enciphered, key), plain);
}

TEST(Cipher, RefusesWhatItCannotDecipher)
{
    EXPECT_EQ(CPAES256EncryptWithKey("x", "short key"), std::nullopt);
    EXPECT_EQ(CPAES256Decrypt(QByteArray(15, 'x')), std::nullopt);
    EXPECT_EQ(CPAES256Decrypt(CPAES256EncryptWithKey("x", QByteArray(32, 'k')).value()), std::nullopt);
    EXPECT_EQ(CPAES256Base64Decrypt("no base64!"), "");
    EXPECT_EQ(CPAES256Base64Decrypt(CPAES256Base64Encrypt("密码")), "密码");
}
