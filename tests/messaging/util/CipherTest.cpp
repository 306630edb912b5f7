#include "messaging/util/Cipher.h"

#include <gtest/gtest.h>

TEST(Cipher, IsWhatPeersSpeak)
{
    // The first AES-256 example of FIPS 197, with a block of padding after it.
    const QByteArray key = QByteArray::fromHex("000102030405060708090a0b0c0d0e0f101112131415161718191a1b1c1d1e1f");
    const QByteArray plain = QByteArray::fromHex("00112233445566778899aabbccddeeff");
    const QByteArray enciphered = cipher::encrypt(plain, key).value();
    EXPECT_EQ(enciphered.first(16).toHex(), "8ea2b7ca516745bfeafc49904b496089");
    EXPECT_EQ(enciphered.size(), 32);
    EXPECT_EQ(cipher::decrypt(enciphered, key), plain);
}

TEST(Cipher, RefusesWhatItCannotDecipher)
{
    EXPECT_EQ(cipher::encrypt("x", "short key"), std::nullopt);
    EXPECT_EQ(cipher::decrypt(QByteArray(15, 'x')), std::nullopt);
    EXPECT_EQ(cipher::decrypt(cipher::encrypt("x", QByteArray(32, 'k')).value()), std::nullopt);
    EXPECT_EQ(cipher::decryptText("no base64!"), "");
    EXPECT_EQ(cipher::decryptText(cipher::encryptText("密码")), "密码");
}
