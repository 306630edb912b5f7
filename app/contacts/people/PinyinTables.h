// Made by scripts/make-pinyin; change that, not this.
#pragma once

// clang-format off
namespace pinyin {

// A stretch of neighbouring characters that share a syllable. Only the start is stored: a run ends
// where the next one begins, so a code belongs to the last run whose firstCode is not above it.
// With {1601,"A"} and {1603,"AI"}, the codes 1601 and 1602 are A, and 1603 to 1615 are AI, since
// AN starts at 1616. This works only while the runs stand in ascending order. Nothing ends the
// last run, ZUO from 5582: its characters stop at 5589, and the start alone does not tell that the
// cells 5590 to 5594 are empty.
struct Run {
    // Row x 100 + cell, with cells from 1 to 94, so the codes have gaps: 1694 is followed by 1701.
    // The difference of two starts is therefore not always the number of characters between them.
    // BAO starts at 1690 and BEI at 1713, which is 23 apart, yet BAO has 17 characters: 1690 to
    // 1694 and 1701 to 1712. A run may cross from one row into the next, as this one does, so a
    // row need not begin with an entry of its own.
    int firstCode;
    // Room for six letters and the closing zero, which the longest syllables, such as ZHUANG, fill
    // exactly; a longer literal would not compile. The letters are capitals because
    // IndexedSections files only keys that begin with A to Z under a letter, and one that began
    // with a small letter would land under "#". The vowel ü is written U, so the run {3411,"LU"}
    // holds 芦 at 3411 as well as 驴 at 3431.
    char syllable[7];
};

/// GB2312 orders the characters of level 1 by their syllables.
inline constexpr Run level1[] = {
    {1601,"A"}, {1603,"AI"}, {1616,"AN"}, {1625,"ANG"}, {1628,"AO"}, {1637,"BA"}, {1655,"BAI"}, {1663,"BAN"},
    {1678,"BANG"}, {1690,"BAO"}, {1713,"BEI"}, {1728,"BEN"}, {1732,"BENG"}, {1738,"BI"}, {1762,"BIAN"}, {1774,"BIAO"},
    {1778,"BIE"}, {1782,"BIN"}, {1788,"BING"}, {1803,"BO"}, {1822,"BU"}, {1833,"CA"}, {1834,"CAI"}, {1845,"CAN"},
    {1852,"CANG"}, {1857,"CAO"}, {1862,"CE"}, {1867,"CENG"}, {1869,"CHA"}, {1880,"CHAI"}, {1883,"CHAN"}, {1893,"CHANG"},
    {1912,"CHAO"}, {1921,"CHE"}, {1927,"CHEN"}, {1937,"CHENG"}, {1952,"CHI"}, {1968,"CHONG"}, {1973,"CHOU"},
    {1985,"CHU"}, {2007,"CHUAI"}, {2008,"CHUAN"}, {2015,"CHUANG"}, {2021,"CHUI"}, {2026,"CHUN"}, {2033,"CHUO"},
    {2035,"CI"}, {2047,"CONG"}, {2053,"COU"}, {2054,"CU"}, {2058,"CUAN"}, {2061,"CUI"}, {2069,"CUN"}, {2072,"CUO"},
    {2078,"DA"}, {2084,"DAI"}, {2102,"DAN"}, {2117,"DANG"}, {2122,"DAO"}, {2134,"DE"}, {2137,"DENG"}, {2144,"DI"},
    {2163,"DIAN"}, {2179,"DIAO"}, {2188,"DIE"}, {2201,"DING"}, {2210,"DIU"}, {2211,"DONG"}, {2221,"DOU"}, {2229,"DU"},
    {2243,"DUAN"}, {2249,"DUI"}, {2253,"DUN"}, {2262,"DUO"}, {2274,"E"}, {2287,"EN"}, {2288,"ER"}, {2302,"FA"},
    {2310,"FAN"}, {2327,"FANG"}, {2338,"FEI"}, {2350,"FEN"}, {2365,"FENG"}, {2380,"FO"}, {2381,"FOU"}, {2382,"FU"},
    {2433,"GA"}, {2435,"GAI"}, {2441,"GAN"}, {2452,"GANG"}, {2461,"GAO"}, {2471,"GE"}, {2488,"GEI"}, {2489,"GEN"},
    {2491,"GENG"}, {2504,"GONG"}, {2519,"GOU"}, {2528,"GU"}, {2546,"GUA"}, {2552,"GUAI"}, {2555,"GUAN"}, {2566,"GUANG"},
    {2569,"GUI"}, {2585,"GUN"}, {2588,"GUO"}, {2594,"HA"}, {2601,"HAI"}, {2608,"HAN"}, {2627,"HANG"}, {2630,"HAO"},
    {2639,"HE"}, {2657,"HEI"}, {2659,"HEN"}, {2663,"HENG"}, {2668,"HONG"}, {2677,"HOU"}, {2684,"HU"}, {2708,"HUA"},
    {2717,"HUAI"}, {2722,"HUAN"}, {2736,"HUANG"}, {2750,"HUI"}, {2771,"HUN"}, {2777,"HUO"}, {2787,"JI"}, {2846,"JIA"},
    {2863,"JIAN"}, {2909,"JIANG"}, {2922,"JIAO"}, {2950,"JIE"}, {2977,"JIN"}, {3003,"JING"}, {3028,"JIONG"},
    {3030,"JIU"}, {3047,"JU"}, {3072,"JUAN"}, {3079,"JUE"}, {3089,"JUN"}, {3106,"KA"}, {3110,"KAI"}, {3115,"KAN"},
    {3121,"KANG"}, {3128,"KAO"}, {3132,"KE"}, {3147,"KEN"}, {3151,"KENG"}, {3153,"KONG"}, {3157,"KOU"}, {3161,"KU"},
    {3168,"KUA"}, {3173,"KUAI"}, {3177,"KUAN"}, {3179,"KUANG"}, {3187,"KUI"}, {3204,"KUN"}, {3208,"KUO"}, {3212,"LA"},
    {3219,"LAI"}, {3222,"LAN"}, {3237,"LANG"}, {3244,"LAO"}, {3253,"LE"}, {3255,"LEI"}, {3266,"LENG"}, {3269,"LI"},
    {3309,"LIA"}, {3310,"LIAN"}, {3324,"LIANG"}, {3335,"LIAO"}, {3348,"LIE"}, {3353,"LIN"}, {3365,"LING"}, {3379,"LIU"},
    {3390,"LONG"}, {3405,"LOU"}, {3411,"LU"}, {3445,"LUAN"}, {3451,"LUE"}, {3453,"LUN"}, {3460,"LUO"}, {3472,"MA"},
    {3481,"MAI"}, {3487,"MAN"}, {3502,"MANG"}, {3508,"MAO"}, {3520,"ME"}, {3521,"MEI"}, {3537,"MEN"}, {3540,"MENG"},
    {3548,"MI"}, {3562,"MIAN"}, {3571,"MIAO"}, {3579,"MIE"}, {3581,"MIN"}, {3587,"MING"}, {3593,"MIU"}, {3594,"MO"},
    {3617,"MOU"}, {3620,"MU"}, {3635,"NA"}, {3642,"NAI"}, {3647,"NAN"}, {3650,"NANG"}, {3651,"NAO"}, {3656,"NE"},
    {3657,"NEI"}, {3659,"NEN"}, {3660,"NENG"}, {3661,"NI"}, {3672,"NIAN"}, {3679,"NIANG"}, {3681,"NIAO"}, {3683,"NIE"},
    {3690,"NIN"}, {3691,"NING"}, {3703,"NIU"}, {3707,"NONG"}, {3711,"NU"}, {3715,"NUAN"}, {3716,"NUE"}, {3718,"NUO"},
    {3722,"O"}, {3723,"OU"}, {3730,"PA"}, {3736,"PAI"}, {3742,"PAN"}, {3750,"PANG"}, {3755,"PAO"}, {3762,"PEI"},
    {3771,"PEN"}, {3773,"PENG"}, {3787,"PI"}, {3810,"PIAN"}, {3814,"PIAO"}, {3818,"PIE"}, {3820,"PIN"}, {3825,"PING"},
    {3834,"PO"}, {3842,"POU"}, {3843,"PU"}, {3858,"QI"}, {3894,"QIA"}, {3903,"QIAN"}, {3925,"QIANG"}, {3933,"QIAO"},
    {3948,"QIE"}, {3953,"QIN"}, {3964,"QING"}, {3977,"QIONG"}, {3979,"QIU"}, {3987,"QU"}, {4006,"QUAN"}, {4017,"QUE"},
    {4025,"QUN"}, {4027,"RAN"}, {4031,"RANG"}, {4036,"RAO"}, {4039,"RE"}, {4041,"REN"}, {4051,"RENG"}, {4053,"RI"},
    {4054,"RONG"}, {4064,"ROU"}, {4067,"RU"}, {4077,"RUAN"}, {4079,"RUI"}, {4082,"RUN"}, {4084,"RUO"}, {4086,"SA"},
    {4089,"SAI"}, {4093,"SAN"}, {4103,"SANG"}, {4106,"SAO"}, {4110,"SE"}, {4113,"SEN"}, {4114,"SENG"}, {4115,"SHA"},
    {4124,"SHAI"}, {4126,"SHAN"}, {4142,"SHANG"}, {4150,"SHAO"}, {4161,"SHE"}, {4173,"SHEN"}, {4189,"SHENG"},
    {4206,"SHI"}, {4253,"SHOU"}, {4263,"SHU"}, {4302,"SHUA"}, {4304,"SHUAI"}, {4308,"SHUAN"}, {4310,"SHUANG"},
    {4313,"SHUI"}, {4317,"SHUN"}, {4321,"SHUO"}, {4325,"SI"}, {4341,"SONG"}, {4349,"SOU"}, {4353,"SU"}, {4365,"SUAN"},
    {4368,"SUI"}, {4379,"SUN"}, {4382,"SUO"}, {4390,"TA"}, {4405,"TAI"}, {4414,"TAN"}, {4432,"TANG"}, {4445,"TAO"},
    {4456,"TE"}, {4457,"TENG"}, {4461,"TI"}, {4476,"TIAN"}, {4484,"TIAO"}, {4489,"TIE"}, {4492,"TING"}, {4508,"TONG"},
    {4521,"TOU"}, {4525,"TU"}, {4536,"TUAN"}, {4538,"TUI"}, {4544,"TUN"}, {4547,"TUO"}, {4558,"WA"}, {4565,"WAI"},
    {4567,"WAN"}, {4584,"WANG"}, {4594,"WEI"}, {4633,"WEN"}, {4643,"WENG"}, {4646,"WO"}, {4655,"WU"}, {4684,"XI"},
    {4725,"XIA"}, {4738,"XIAN"}, {4764,"XIANG"}, {4784,"XIAO"}, {4808,"XIE"}, {4829,"XIN"}, {4839,"XING"},
    {4854,"XIONG"}, {4861,"XIU"}, {4870,"XU"}, {4889,"XUAN"}, {4905,"XUE"}, {4911,"XUN"}, {4925,"YA"}, {4941,"YAN"},
    {4974,"YANG"}, {4991,"YAO"}, {5012,"YE"}, {5027,"YI"}, {5080,"YIN"}, {5102,"YING"}, {5120,"YO"}, {5121,"YONG"},
    {5136,"YOU"}, {5156,"YU"}, {5207,"YUAN"}, {5227,"YUE"}, {5237,"YUN"}, {5249,"ZA"}, {5252,"ZAI"}, {5259,"ZAN"},
    {5263,"ZANG"}, {5266,"ZAO"}, {5280,"ZE"}, {5284,"ZEI"}, {5285,"ZEN"}, {5286,"ZENG"}, {5290,"ZHA"}, {5310,"ZHAI"},
    {5316,"ZHAN"}, {5333,"ZHANG"}, {5348,"ZHAO"}, {5358,"ZHE"}, {5368,"ZHEN"}, {5384,"ZHENG"}, {5405,"ZHI"},
    {5448,"ZHONG"}, {5459,"ZHOU"}, {5473,"ZHU"}, {5505,"ZHUA"}, {5507,"ZHUAI"}, {5508,"ZHUAN"}, {5514,"ZHUANG"},
    {5521,"ZHUI"}, {5527,"ZHUN"}, {5529,"ZHUO"}, {5540,"ZI"}, {5555,"ZONG"}, {5562,"ZOU"}, {5566,"ZU"}, {5574,"ZUAN"},
    {5576,"ZUI"}, {5580,"ZUN"}, {5582,"ZUO"},
};

/// One for each character of level 2, 94 to a row.
inline constexpr char level2[][7] = {
    "CHU", "JI", "WU", "GAI", "NIAN", "SA", "PI", "GEN", "CHENG", "GE", "NAO", "E", "GUN", "YU", "PIE", "BI", "TUO",
    "YAO", "YAO", "ZHI", "DI", "XIN", "YIN", "KUI", "YU", "GAO", "TAO", "ZHU", "JI", "NAI", "MIE", "JI", "QI", "MI",
    "BEI", "SE", "GU", "ZE", "SHE", "CUO", "YAN", "JUE", "SI", "YE", "YAN", "FANG", "PO", "GUI", "KUI", "BIAN", "ZE",
    "GUA", "YOU", "DAO", "YI", "WEN", "JING", "KU", "GUI", "KAI", "LA", "JI", "SHAN", "WAN", "KUAI", "PIAO", "JUE",
    "QIAO", "HUO", "YI", "JIONG", "WANG", "REN", "DING", "ZHANG", "LE", "SA", "GE", "MU", "REN", "YU", "PI", "YA", "WA",
    "WU", "CHANG", "CANG", "KANG", "ZHU", "NING", "KA", "YOU", "YI", "GOU", "TONG", "TUO", "NI", "JIA", "JI", "ER",
    "YOU", "KUA", "KAN", "ZHU", "YI", "TIAO", "CHAI", "JIAO", "NONG", "MOU", "CHOU", "YAN", "LI", "QIU", "LI", "YU",
    "PING", "YONG", "QI", "FENG", "QIAN", "RUO", "PAI", "ZHUO", "SHU", "LUO", "WO", "BI", "TI", "GUAN", "KONG", "JU",
    "FEN", "YAN", "XIE", "JI", "WEI", "ZONG", "LOU", "TANG", "BIN", "NUO", "CHI", "XI", "JING", "JIAN", "JIAO", "JIU",
    "TONG", "XUAN", "DAN", "TONG", "TUN", "SHE", "QIAN", "ZU", "YUE", "CUAN", "DI", "XI", "XUN", "HONG", "GUO", "CHAN",
    "KUI", "BAO", "PU", "HONG", "FU", "FU", "SU", "SI", "TOU", "YAN", "BO", "GUN", "MAO", "XIE", "LUAN", "POU", "BING",
    "YING", "LUO", "LEI", "BING", "HU", "LIE", "XIAN", "SONG", "MI", "ZHONG", "MING", "YAN", "JIE", "HONG", "SHAN",
    "OU", "JU", "NE", "GU", "HE", "DI", "ZHAO", "QU", "YI", "KUANG", "LEI", "GUA", "JI", "HUI", "SHEN", "GOU", "QUAN",
    "ZHENG", "HUN", "XU", "QIAO", "GAO", "KUANG", "EI", "ZOU", "ZHUO", "WEI", "YU", "SHEN", "CHAN", "SUI", "CHEN",
    "JIAN", "XUE", "YE", "E", "YU", "XUAN", "AN", "DI", "ZI", "PIAN", "MO", "DANG", "SU", "SHI", "MI", "ZHE", "JIAN",
    "ZEN", "QIAO", "JUE", "YAN", "ZHAN", "CHEN", "JIE", "JIN", "FU", "WU", "QIAN", "JING", "BAN", "DIAN", "ZUO", "BEI",
    "XING", "GAI", "ZHI", "NIE", "ZOU", "CHUI", "PI", "WEI", "HUANG", "KUI", "XI", "HAN", "QIONG", "KUANG", "MANG",
    "WU", "FANG", "BING", "PI", "BEI", "YE", "DI", "TAI", "JIA", "ZHI", "ZHU", "KUAI", "QIE", "HUAN", "YUN", "LI",
    "YING", "GAO", "XI", "FU", "PI", "TAN", "YAN", "JUAN", "YAN", "YIN", "ZHANG", "PO", "SHAN", "ZOU", "LING", "FENG",
    "CHU", "HUAN", "MAI", "QU", "SHAO", "HE", "GE", "MENG", "XU", "XIE", "SOU", "XIE", "JUE", "YIN", "QIAN", "DANG",
    "CHANG", "SI", "BIAN", "BEN", "QIU", "BEN", "E", "FA", "SHU", "JI", "YONG", "HE", "WEI", "WU", "GE", "ZHEN",
    "KUANG", "PI", "YI", "LI", "QI", "BAN", "GAN", "LONG", "DIAN", "LU", "CHE", "CHI", "TUO", "NI", "MU", "AO", "YA",
    "DIE", "DONG", "KAI", "SHAN", "SHANG", "NAO", "GAI", "YIN", "CHENG", "SHI", "GUO", "XUN", "LIE", "YUAN", "ZHI",
    "AN", "YI", "PI", "NIAN", "PENG", "TU", "SAO", "DAI", "KU", "DIE", "YIN", "LENG", "HOU", "GE", "YUAN", "MAN",
    "YONG", "LIANG", "CHI", "XIN", "PI", "YI", "CAO", "JIAO", "NAI", "DU", "QIAN", "JI", "WAN", "QIONG", "QI", "XIANG",
    "FU", "YAN", "YUN", "FEI", "JI", "LI", "E", "JU", "PI", "ZHI", "RUI", "XIAN", "CHANG", "CONG", "QIN", "WU", "QIAN",
    "QI", "SHAN", "BIAN", "ZHU", "KOU", "YI", "MO", "GAN", "PIE", "LONG", "BA", "MU", "JU", "RAN", "QING", "CHI", "FU",
    "LING", "NIAO", "YIN", "MAO", "YING", "QIONG", "MIN", "SHAO", "QIAN", "TI", "RAO", "BI", "CI", "JU", "TONG", "HUI",
    "ZHU", "TING", "QIAO", "FU", "REN", "XING", "QUAN", "HUI", "XUN", "MING", "JI", "JIAO", "CHONG", "JIANG", "LUO",
    "XING", "XUN", "GEN", "JIN", "MAI", "SUN", "HONG", "ZHOU", "KAN", "BI", "SHI", "WO", "YOU", "E", "MEI", "YOU", "LI",
    "TU", "XIAN", "FU", "SUI", "YOU", "DI", "SHEN", "GUAN", "LANG", "YING", "CHUN", "JING", "QI", "XI", "SONG", "JIN",
    "NAI", "QI", "BA", "SHU", "CHANG", "TIE", "YU", "HUAN", "BI", "FU", "TU", "DAN", "CUI", "YAN", "JU", "DANG", "JIAN",
    "WAN", "YING", "GU", "HAN", "QIA", "FENG", "REN", "XIANG", "WEI", "CHAN", "KAI", "QI", "KUI", "XI", "E", "BAO",
    "PA", "TING", "LOU", "PAI", "XUAN", "JIA", "ZHEN", "SHI", "RU", "MO", "EN", "BEI", "WENG", "HAO", "JI", "LI",
    "BANG", "JIAN", "SHUO", "LANG", "YING", "YU", "SU", "MENG", "DOU", "XI", "LIAN", "CU", "LIN", "QU", "KOU", "XU",
    "LIAO", "HUI", "XUN", "JUE", "RUI", "ZUI", "JI", "MENG", "FAN", "QI", "HONG", "XIE", "HONG", "WEI", "YI", "WENG",
    "SOU", "BI", "HAO", "TAI", "RU", "XUN", "XIAN", "GAO", "LI", "HUO", "QU", "HENG", "FAN", "NIE", "MI", "GONG", "YI",
    "KUANG", "LIAN", "DA", "YI", "XI", "ZANG", "PAO", "YOU", "LIAO", "GA", "GAN", "SHOU", "MEN", "TUAN", "CHEN", "FU",
    "PAN", "AO", "JIE", "JIAO", "ZA", "YI", "LU", "JUN", "TIAN", "YE", "AI", "NA", "JI", "GUAI", "BAI", "JU", "POU",
    "LIE", "QIAN", "GUAN", "DIE", "ZHA", "YA", "QIN", "YU", "AN", "XUAN", "BING", "KUI", "YUAN", "SHU", "EN", "CHUAI",
    "JIAN", "SHUO", "ZHAN", "NUO", "SANG", "LUO", "YING", "ZHI", "HAN", "ZHE", "XIE", "LU", "ZUN", "CUAN", "GAN",
    "HUAN", "PI", "XING", "ZHUO", "HUO", "ZUAN", "NANG", "YI", "TE", "DAI", "SHI", "BU", "CHI", "JI", "KOU", "DAO",
    "LE", "ZHA", "YA", "YAO", "FU", "M", "YI", "DAI", "LI", "E", "BI", "BEI", "GUO", "QIN", "YIN", "ZA", "KA", "GA",
    "GU", "LING", "DONG", "NING", "DUO", "NAO", "YOU", "SI", "KUANG", "JI", "SHEN", "HUI", "DA", "LIE", "YI", "XIAO",
    "BI", "CI", "GUANG", "HUI", "XIU", "YI", "PAI", "KUAI", "DUO", "JI", "MIE", "MI", "ZHA", "NONG", "GEN", "MOU", "MA",
    "CHI", "LAO", "GENG", "WU", "ZHA", "SUO", "ZAO", "XI", "ZUO", "JI", "FENG", "ZE", "NUO", "MIAO", "LIN", "ZHUAN",
    "ZHAO", "TAO", "HU", "CUI", "SHA", "YO", "DAN", "BO", "DING", "LANG", "LI", "SHUA", "CHUAI", "DIE", "DA", "NAN",
    "LI", "KUI", "JIE", "YONG", "KUI", "JIU", "SOU", "YIN", "CHI", "JIE", "LOU", "KU", "O", "HUI", "QIN", "AO", "SU",
    "DU", "KE", "NIE", "HE", "CHEN", "SUO", "GE", "A", "N", "HAO", "DIA", "AI", "AI", "SUO", "HAI", "TONG", "CHI",
    "PEI", "LEI", "CAO", "PIAO", "QI", "YING", "BENG", "SOU", "DI", "MI", "PENG", "JUE", "LIAO", "PU", "CHUAI", "JIAO",
    "O", "QIN", "LU", "CENG", "DENG", "HAO", "JIN", "JUE", "YI", "SAI", "PI", "RU", "CA", "HUO", "NANG", "WEI", "JIAN",
    "NAN", "LUN", "HU", "LING", "YOU", "YU", "QING", "YU", "HUAN", "WEI", "ZHI", "PEI", "TANG", "CHOU", "ZE", "GUO",
    "WEI", "WO", "MAN", "ZHANG", "FU", "FAN", "JI", "QI", "QIAN", "QI", "QU", "YA", "XIAN", "AO", "CEN", "LAN", "BA",
    "HU", "KE", "DONG", "JIA", "XIU", "DAI", "GOU", "MAO", "MIN", "YI", "DONG", "JIAO", "XUN", "ZHENG", "LAO", "LAI",
    "SONG", "YAN", "GU", "XIAO", "GUO", "KONG", "JUE", "RONG", "YAO", "WAI", "ZAI", "WEI", "YU", "CUO", "LOU", "ZI",
    "MEI", "SHENG", "SONG", "JI", "ZHANG", "LIN", "DENG", "BIN", "YI", "DIAN", "CHI", "FANG", "CU", "XUN", "YANG",
    "HOU", "LAI", "XI", "CHANG", "HUANG", "YAO", "ZHI", "JIAO", "QU", "SHAN", "QUAN", "QIU", "AN", "GUANG", "MA", "NIU",
    "YUN", "XIA", "PAO", "FEI", "RONG", "KUAI", "SHOU", "SUN", "BI", "JUAN", "LI", "YU", "XIAN", "YIN", "SUAN", "YI",
    "GUO", "LUO", "NI", "SHE", "CU", "MI", "HU", "CHA", "WEI", "WEI", "MEI", "NAO", "ZHANG", "JING", "JUE", "LIAO",
    "XIE", "XUN", "HUAN", "CHUAN", "HUO", "SUN", "YIN", "ZHI", "SHI", "TANG", "TUN", "XI", "REN", "YU", "CHI", "YI",
    "XIANG", "BO", "YU", "HUN", "CHA", "SOU", "MO", "XIU", "JIN", "SAN", "ZHUAN", "NANG", "PI", "WU", "GUI", "PAO",
    "XIU", "XIANG", "TUO", "AN", "YU", "BI", "GENG", "AO", "JIN", "CHAN", "XIE", "LIN", "YING", "XIN", "DAO", "CUN",
    "CHAN", "WU", "ZHI", "OU", "CHONG", "WU", "KAI", "CHANG", "CHUANG", "SONG", "BIAN", "NIU", "HU", "CHU", "PENG",
    "DA", "YANG", "ZUO", "NI", "FU", "CHAO", "YI", "YI", "TONG", "YAN", "CE", "KAI", "XUN", "KE", "YUN", "BEI", "SONG",
    "QIAN", "KUI", "KUN", "YI", "TI", "QUAN", "QIE", "XING", "FEI", "CHANG", "WANG", "CHOU", "HU", "CUI", "YUN", "KUI",
    "E", "LENG", "ZHUI", "QIAO", "BI", "SU", "QIAN", "YONG", "JING", "QIAO", "CHONG", "CHU", "LIN", "MENG", "TIAN",
    "HUI", "SHUAN", "YAN", "WEI", "HONG", "MIN", "KANG", "TA", "LU", "KUN", "JIU", "LANG", "YU", "CHANG", "XI", "WEN",
    "HUN", "E", "QU", "QUE", "HE", "TIAN", "QUE", "HAN", "QIANG", "PAN", "QIANG", "SHUI", "QI", "SI", "CHA", "FENG",
    "YUAN", "MU", "MIAN", "DUN", "MI", "GU", "BIAN", "WEN", "HANG", "WEI", "LE", "GAN", "SHU", "LONG", "LU", "YANG",
    "SI", "TUO", "LING", "MAO", "LUO", "XUAN", "PAN", "TUO", "HONG", "MIN", "JING", "HUAN", "WEI", "LIE", "JIA", "ZHEN",
    "YIN", "HUI", "ZHU", "JI", "XU", "HUI", "TAO", "XUN", "JIANG", "LIU", "HU", "XUN", "RU", "SU", "WU", "LAI", "WEI",
    "ZHUO", "JUAN", "CEN", "BANG", "XI", "MEI", "HUAN", "ZHU", "QI", "XI", "SONG", "DU", "ZHUO", "PI", "MIAN", "GAN",
    "FEI", "CONG", "SHEN", "GUAN", "LU", "SHUAN", "XIE", "YAN", "MIAN", "JIAO", "SOU", "HUANG", "XU", "PEN", "JIAN",
    "XUAN", "WO", "MEI", "YAN", "QIN", "KE", "SHE", "MANG", "YING", "PU", "LI", "RU", "TA", "HUN", "BI", "XIU", "FU",
    "TANG", "PANG", "MING", "HUANG", "YING", "XIAO", "LAN", "CAO", "HU", "LUO", "HUAN", "LIAN", "ZHU", "YI", "LU",
    "XUAN", "GAN", "SHU", "SI", "SHAN", "SHAO", "TONG", "CHAN", "LAI", "SUI", "LI", "DAN", "CHAN", "LIAN", "RU", "PU",
    "BI", "HAO", "ZHUO", "HAN", "XIE", "YING", "YUE", "FEN", "HAO", "BA", "MIAN", "GUI", "DANG", "MI", "YOU", "CHEN",
    "NING", "QIAN", "QIAN", "WU", "LIAO", "QIAN", "HUAN", "JIAN", "JIAN", "CHUO", "YA", "WU", "JIONG", "ZE", "YI", "ER",
    "JIA", "JING", "DAI", "HOU", "PANG", "BU", "LI", "QIU", "XIAO", "TI", "QUN", "KUI", "WEI", "HUAN", "LU", "CHUAN",
    "HUANG", "QIU", "XIA", "AO", "GOU", "TA", "LIU", "XIAN", "LIN", "JU", "XIE", "MIAO", "SUI", "LA", "JI", "HUI",
    "TUAN", "ZHI", "KAO", "ZHI", "JI", "E", "CAN", "XI", "JU", "CHAN", "JING", "NU", "MI", "FU", "BI", "YU", "CHE",
    "SHUO", "FEI", "YAN", "WU", "YU", "BI", "JIN", "ZI", "GUI", "NIU", "YU", "SI", "DA", "ZHOU", "SHAN", "QIE", "YA",
    "RAO", "SHU", "LUAN", "JIAO", "PIN", "CHA", "LI", "PING", "WA", "XIAN", "SUO", "DI", "WEI", "E", "JING", "BIAO",
    "JIE", "CHANG", "BI", "CHAN", "NU", "AO", "YUAN", "TING", "WU", "GOU", "MO", "PI", "AI", "PIN", "CHI", "LI", "YAN",
    "QIANG", "PIAO", "CHANG", "LEI", "ZHANG", "XI", "SHAN", "BI", "NIAO", "MA", "SHUANG", "GA", "GA", "FU", "NU", "ZI",
    "JIE", "JUE", "BAO", "ZANG", "SI", "FU", "ZOU", "YI", "NU", "DAI", "XIAO", "HUA", "PIAN", "LI", "QI", "KE", "ZHUI",
    "CAN", "ZHI", "WU", "AO", "LIU", "SHAN", "BIAO", "CONG", "CHAN", "JI", "XIANG", "SI", "YU", "ZHOU", "GE", "WAN",
    "KUANG", "YUN", "PI", "SHU", "GAN", "XIE", "FU", "ZHOU", "FU", "CHU", "DAI", "KU", "HANG", "JIANG", "GENG", "XIAO",
    "TI", "LING", "QI", "FEI", "SHANG", "GUN", "DUO", "SHOU", "LIU", "QUAN", "WAN", "ZI", "KE", "XIANG", "TI", "MIAO",
    "HUI", "SI", "BIAN", "GOU", "ZHUI", "MIN", "JIN", "ZHEN", "RU", "GAO", "LI", "YI", "JIAN", "BIN", "PIAO", "MAN",
    "LEI", "MOU", "SAO", "XIE", "LIAO", "ZENG", "JIANG", "QIAN", "QIAO", "HUAN", "ZUAN", "YAO", "JI", "CHUAN", "ZAI",
    "YONG", "DING", "JI", "WEI", "BIN", "WEN", "JUE", "KE", "LONG", "DIAN", "DAI", "PO", "MIN", "JIA", "ER", "GONG",
    "XU", "YA", "HANG", "YAO", "LUO", "XI", "HUI", "LIAN", "QI", "YING", "QI", "HU", "KUN", "YAN", "CONG", "WAN",
    "CHEN", "JU", "MAO", "YU", "YUAN", "XIA", "NAO", "AI", "TANG", "JIN", "HUANG", "YING", "CUI", "CONG", "XUAN",
    "ZHANG", "PU", "CAN", "QU", "LU", "BI", "ZAN", "WEN", "WEI", "YUN", "TAO", "WU", "BIAO", "QI", "CHA", "MA", "LI",
    "PI", "MIAO", "YAO", "RUI", "JIAN", "CHU", "CHENG", "CONG", "XIAO", "FANG", "PA", "ZHU", "NAI", "ZHI", "ZHE",
    "LONG", "JIU", "PING", "LU", "XIA", "XIAO", "YOU", "ZHI", "TUO", "ZHI", "LING", "GOU", "DI", "LI", "DUO", "CHENG",
    "KAO", "LAO", "YA", "RAO", "ZHI", "ZHEN", "GUANG", "QI", "TING", "GUA", "JIU", "HUA", "HENG", "GUI", "JIE", "LUAN",
    "JUAN", "AN", "XU", "FAN", "GU", "FU", "JUE", "ZI", "SUO", "LING", "CHU", "FEN", "DU", "QIAN", "ZHAO", "LUO",
    "CHUI", "LIANG", "GUO", "JIAN", "DI", "JU", "ZOU", "SHEN", "NAN", "ZHA", "LIAN", "LAN", "JI", "PIN", "JU", "QIU",
    "DUAN", "CHUI", "CHEN", "LU", "CHA", "JU", "XUAN", "MEI", "YING", "ZHEN", "FEI", "TA", "SUN", "XIE", "GAO", "CUI",
    "GAO", "SHUO", "BIN", "RONG", "ZHU", "XIE", "JIN", "QIANG", "QI", "CHU", "TANG", "ZHU", "HU", "GAN", "YUE", "QING",
    "TUO", "JUE", "QIAO", "QIN", "LU", "ZUN", "XI", "JU", "YUAN", "LEI", "YAN", "LIN", "BO", "CHA", "YOU", "AO", "MO",
    "CU", "SHANG", "TIAN", "YUN", "LIAN", "PIAO", "DAN", "JI", "BIN", "YI", "REN", "E", "GU", "KE", "LU", "ZHI", "YI",
    "ZHEN", "HU", "LI", "YAO", "SHI", "ZHI", "QUAN", "LU", "ZHE", "NIAN", "WANG", "CHUO", "ZI", "COU", "LU", "LIN",
    "WEI", "JIAN", "QIANG", "JIA", "JI", "JI", "KAN", "DENG", "GAI", "JIAN", "ZANG", "OU", "LING", "BU", "BENG", "ZENG",
    "PI", "PU", "GA", "LA", "GAN", "HAO", "TAN", "GAO", "ZE", "XIN", "YUN", "JIONG", "HE", "ZAN", "MAO", "YU", "CHANG",
    "NI", "QI", "CHENG", "YE", "CHAO", "YAN", "HUI", "BU", "HAN", "GUI", "XUAN", "KUI", "AI", "MING", "TUN", "XUN",
    "YAO", "XI", "NANG", "BEN", "SHI", "KUANG", "YI", "ZHI", "ZI", "GAI", "JIN", "ZHEN", "LAI", "QIU", "JI", "DAN",
    "FU", "CHAN", "JI", "XI", "DI", "YU", "GOU", "JIN", "QU", "JIAN", "JIANG", "PIN", "MAO", "GU", "WU", "GU", "JI",
    "JU", "JIAN", "PIAN", "KAO", "QIE", "SA", "BAI", "GE", "BAI", "MAO", "MU", "CUI", "JIAN", "SAN", "SHU", "CHANG",
    "LU", "PU", "QU", "PIE", "DAO", "XIAN", "CHUAN", "DONG", "YA", "YIN", "KE", "YUN", "PU", "CHI", "JIAO", "DU", "DIE",
    "YOU", "YUAN", "GUO", "YUE", "WO", "RONG", "HUANG", "JING", "RUAN", "TAI", "GONG", "ZHUN", "NA", "YAO", "QIAN",
    "LONG", "DONG", "KA", "LU", "JIA", "SHEN", "ZHOU", "ZUO", "GUA", "ZHEN", "QU", "ZHI", "JING", "GUANG", "DONG",
    "YAN", "KUAI", "SA", "HAI", "PIAN", "ZHEN", "MI", "TUN", "LUO", "CUO", "PAO", "WAN", "NIAO", "JING", "YAN", "FEI",
    "YU", "ZONG", "DING", "JIAN", "COU", "NAN", "MIAN", "WA", "E", "SHU", "CHENG", "YING", "GE", "LU", "BIN", "TENG",
    "ZHI", "CHUAI", "GU", "MENG", "SAO", "SHAN", "LIAN", "LIN", "YU", "XI", "YI", "SHA", "XIN", "SHE", "BIAO", "SA",
    "JU", "SOU", "BIAO", "BIAO", "SHU", "GOU", "GU", "HU", "FEI", "JI", "LAN", "YU", "PEI", "MAO", "ZHAN", "JING", "NI",
    "LIU", "YI", "YANG", "WEI", "DUN", "QIANG", "SHI", "HU", "ZHU", "XUAN", "TAI", "YE", "YANG", "WU", "HAN", "MEN",
    "CHAO", "YAN", "HU", "YU", "WEI", "DUAN", "BAO", "XUAN", "BIAN", "TUI", "LIU", "MAN", "SHANG", "YUN", "YI", "YU",
    "FAN", "SUI", "XIAN", "JUE", "CUAN", "BIAO", "DAO", "XU", "XI", "LI", "HU", "JIONG", "HU", "FEI", "SHI", "SI",
    "XIAN", "ZHI", "QU", "HU", "FU", "ZUO", "MI", "ZHI", "CI", "ZHEN", "TIAO", "QI", "CHAN", "XI", "ZHUO", "XI", "RANG",
    "TE", "TAN", "DUI", "JIA", "HUI", "NU", "NEN", "YANG", "ZI", "QUE", "QIAN", "MIN", "TE", "QI", "DUI", "MAO", "MEN",
    "GANG", "YU", "YU", "DA", "XUE", "MIAO", "JI", "GAN", "DANG", "HUO", "CHE", "DUN", "YA", "ZHUO", "BIAN", "FENG",
    "FA", "AI", "LI", "LONG", "ZHA", "TONG", "DI", "LA", "TUO", "FU", "XING", "MANG", "XIA", "QIAO", "ZHAI", "DONG",
    "NAO", "GE", "WO", "QI", "DUI", "BEI", "DING", "CHEN", "DU", "JIE", "DI", "XUAN", "BIAN", "ZHE", "GUN", "SANG",
    "QING", "QU", "DUN", "DENG", "JIANG", "CA", "MENG", "BO", "KAN", "ZHI", "FU", "FU", "XU", "MIAN", "KOU", "DUN",
    "MIAO", "DAN", "SHENG", "YUAN", "YI", "SUI", "ZI", "CHI", "MOU", "LAI", "JIAN", "DI", "SUO", "YA", "NI", "SUI",
    "PI", "RUI", "SOU", "KUI", "MAO", "KE", "MING", "PIAO", "CHENG", "KAN", "LIN", "GU", "TING", "BI", "QUAN", "TIAN",
    "FAN", "ZHEN", "SHE", "WAN", "TUAN", "FU", "GANG", "GU", "LI", "YAN", "PI", "LAN", "LI", "JI", "ZENG", "HE", "GUAN",
    "JUAN", "JIN", "GA", "YI", "PO", "ZHAO", "LIAO", "TU", "CHUAN", "SHAN", "MEN", "CHAI", "NU", "BU", "TAI", "JU",
    "BAN", "QIAN", "FANG", "KANG", "TOU", "HUO", "BA", "YU", "ZHENG", "GU", "KE", "PO", "BU", "BO", "YUE", "MU", "TAN",
    "DIAN", "SHUO", "SHI", "XUAN", "TA", "BI", "NI", "PI", "DUO", "KAO", "LAO", "ER", "YOU", "CHENG", "JIA", "NAO",
    "YE", "DANG", "DIAO", "YIN", "KAI", "ZHU", "DING", "DIU", "HUA", "QUAN", "HA", "SHA", "DIAO", "ZHENG", "SE",
    "CHONG", "TANG", "AN", "RU", "LAO", "LAI", "TE", "KENG", "ZENG", "LI", "GAO", "E", "CUO", "LUE", "LIU", "KAI",
    "JIAN", "LANG", "QIN", "JU", "A", "QIANG", "NUO", "BEN", "DE", "KE", "KUN", "GU", "HUO", "PEI", "JUAN", "TAN", "ZI",
    "QIE", "KAI", "SI", "E", "CHA", "SOU", "HUAN", "AI", "LOU", "QIANG", "FEI", "MEI", "MO", "GE", "JUAN", "NA", "LIU",
    "YI", "JIA", "BIN", "BIAO", "TANG", "MAN", "LUO", "YONG", "ZU", "XUAN", "DI", "CHAN", "JUE", "PU", "LU", "DUI",
    "LAN", "PU", "CUAN", "QIANG", "DENG", "HUO", "ZHUO", "YI", "CHA", "BIAO", "ZHONG", "SHEN", "CUO", "ZHI", "BI", "ZI",
    "MO", "SHU", "LU", "JI", "FU", "LANG", "KE", "REN", "ZHEN", "JI", "SE", "NIAN", "FU", "RANG", "GUI", "JIAO", "HAO",
    "XI", "PO", "DIE", "HU", "YONG", "JIU", "YUAN", "BAO", "ZHEN", "GU", "DONG", "LU", "QU", "CHI", "SI", "ER", "ZHI",
    "GUA", "XIU", "LUAN", "BO", "LI", "GU", "YU", "XIAN", "TI", "WU", "MIAO", "AN", "BEI", "CHUN", "HU", "E", "CI",
    "MEI", "WU", "YAO", "JIAN", "YING", "ZHE", "LIU", "LIAO", "JIAO", "JIU", "YU", "HU", "LU", "GUAN", "NE", "DING",
    "JIE", "LI", "SHAN", "LI", "YOU", "GAN", "KE", "DAN", "ZHA", "PAO", "ZHU", "XUAN", "JIA", "YA", "YI", "ZHI", "LAO",
    "WU", "CUO", "XIAN", "SHA", "ZHU", "FEI", "GU", "WEI", "YU", "YU", "DAN", "LA", "YI", "HOU", "CHAI", "LOU", "JIA",
    "SAO", "CHI", "MO", "BAN", "JI", "HUANG", "BIAO", "LUO", "YING", "ZHAI", "LONG", "YIN", "CHOU", "BAN", "LAI", "YI",
    "DIAN", "PI", "DIAN", "QU", "YI", "SONG", "XI", "QIONG", "ZHUN", "BIAN", "YAO", "TIAO", "DOU", "KE", "YU", "XUN",
    "JU", "YU", "YI", "CHA", "NA", "REN", "JIN", "MEI", "PAN", "DANG", "QIA", "GE", "KEN", "LIAN", "CHENG", "LIAN",
    "JIAN", "BIAO", "CHU", "TI", "BI", "JU", "DUO", "DA", "BEI", "BAO", "LU", "BIAN", "LAN", "CHI", "ZHE", "QIANG",
    "RU", "PAN", "PI", "XU", "JUN", "CUN", "JIN", "LEI", "ZI", "CHAO", "SI", "HUO", "LAO", "TANG", "OU", "LOU", "JIANG",
    "NOU", "MO", "DIE", "DING", "DAN", "LING", "NING", "GUA", "KUI", "AO", "TAN", "HAN", "QI", "HANG", "JIE", "HE",
    "YING", "KE", "HAN", "E", "ZHUAN", "NIE", "MAN", "SANG", "HAO", "RU", "PIN", "HU", "QIAN", "QIU", "JI", "CHAI",
    "HUI", "GE", "MENG", "FU", "PI", "RUI", "XIAN", "HAO", "JIE", "GONG", "DOU", "YIN", "CHI", "HAN", "GU", "HE", "LI",
    "YOU", "RAN", "ZHA", "QIU", "LING", "CHENG", "YOU", "QIONG", "JIA", "NAO", "ZHI", "SI", "QU", "TING", "KUO", "QI",
    "JIAO", "YANG", "MOU", "SHEN", "ZHE", "SHAO", "WU", "LI", "CHU", "FU", "QIANG", "QING", "QI", "XI", "YU", "FEI",
    "GUO", "GUO", "YI", "PI", "TIAO", "QUAN", "WAN", "LANG", "MENG", "CHUN", "RONG", "NAN", "FU", "KUI", "KE", "FU",
    "SOU", "YU", "YOU", "LOU", "QIU", "BIAN", "MAO", "QIN", "AO", "MAN", "MANG", "MA", "YUAN", "XI", "CHI", "TANG",
    "PANG", "SHI", "HUANG", "CAO", "PIAO", "TANG", "XI", "XIANG", "ZHONG", "ZHANG", "SHUAI", "MAO", "PENG", "HUI",
    "PAN", "SHAN", "HUO", "MENG", "CHAN", "LIAN", "MIE", "LI", "DU", "QU", "FOU", "YING", "QING", "XIA", "SHI", "ZHU",
    "YU", "JI", "DU", "JI", "JIAN", "ZHAO", "ZI", "HU", "QIONG", "PO", "DA", "SHENG", "ZE", "GOU", "LI", "SI", "TIAO",
    "JIA", "BIAN", "CHI", "KOU", "BI", "XIAN", "YAN", "QUAN", "ZHENG", "YUN", "SHI", "GANG", "PA", "SHAO", "XIAO",
    "QING", "ZE", "QIE", "ZHU", "RUO", "QIAN", "TUO", "BI", "DAN", "KONG", "YUAN", "XIAO", "ZHEN", "KUI", "HUANG",
    "HOU", "GOU", "FEI", "LI", "BI", "CHI", "SU", "MIE", "DOU", "LU", "DUAN", "GUI", "DIAN", "ZAN", "DENG", "BO", "LAI",
    "ZHOU", "YU", "YU", "CHONG", "XI", "NIE", "NU", "CHUAN", "SHAN", "YI", "BI", "ZHONG", "BAN", "FANG", "GE", "LU",
    "ZHU", "ZE", "XI", "SHAO", "WEI", "MENG", "SHOU", "CAO", "CHONG", "MENG", "QIN", "NIAO", "JIA", "QIU", "SHA", "BI",
    "DI", "QIANG", "SUO", "JIE", "TANG", "XI", "XIAN", "MI", "BA", "LI", "TIAO", "XI", "ZI", "CAN", "LIN", "ZONG",
    "SAN", "HOU", "ZAN", "CI", "XU", "ROU", "QIU", "JIANG", "GEN", "JI", "YI", "LING", "XI", "ZHU", "FEI", "JIAN",
    "PIAN", "HE", "YI", "MI", "ZHI", "QI", "QI", "YAO", "DAO", "FU", "QU", "JIU", "JU", "LIE", "ZI", "ZAN", "NAN",
    "ZHE", "JIANG", "SHI", "DING", "GAN", "ZHOU", "YI", "GU", "CU", "TUO", "XIAN", "MING", "ZHI", "YAN", "SHAI",
    "CHENG", "TU", "LEI", "KUN", "PEI", "HU", "TI", "XU", "HAI", "TANG", "LAO", "BU", "JIAO", "XI", "JU", "LI", "XUN",
    "SHI", "CUO", "DUN", "QIONG", "XUE", "CU", "BIE", "BAO", "TA", "JIAN", "FU", "QIANG", "ZHI", "FU", "SHAN", "LI",
    "TUO", "JIA", "BO", "TAI", "KUI", "QIAO", "BI", "XIAN", "XIAN", "JI", "JIAO", "LIANG", "JI", "CHUO", "HUAI", "CHI",
    "ZHI", "DIAN", "BO", "ZHI", "JIAN", "DIE", "CHUAI", "ZHONG", "JU", "DUO", "CUO", "PIAN", "ROU", "NIE", "MAN", "QI",
    "CHU", "JUE", "PU", "FAN", "CU", "ZHU", "LIN", "CHAN", "LIE", "ZUAN", "XIE", "ZHI", "DIAO", "MO", "XIU", "MO", "PI",
    "HU", "JUE", "SHANG", "GU", "ZI", "GONG", "SU", "ZHI", "ZI", "QING", "JING", "YU", "LI", "WEN", "TING", "JI", "PEI",
    "FEI", "SHA", "YIN", "AI", "XIAN", "MAI", "CHEN", "JU", "BAO", "TIAO", "ZI", "KEN", "YU", "CHUO", "WO", "MIAN",
    "YUAN", "TUO", "ZHUI", "SUN", "JUAN", "JU", "LUO", "QU", "CHOU", "QIONG", "LUAN", "WU", "ZAN", "MOU", "AO", "LIU",
    "BEI", "XIN", "YOU", "FANG", "BA", "PING", "NIAN", "LU", "SU", "FU", "HOU", "TAI", "GUI", "JIE", "WEI", "ER", "JI",
    "JIAO", "XIANG", "XUN", "GENG", "LI", "LIAN", "JIAN", "SHI", "TIAO", "GUN", "SHA", "HUAN", "JI", "QING", "LING",
    "ZOU", "FEI", "KUN", "CHANG", "GU", "NI", "NIAN", "DIAO", "SHI", "ZI", "FEN", "DIE", "E", "QIU", "FU", "HUANG",
    "BIAN", "SAO", "AO", "QI", "TA", "GUAN", "YAO", "LE", "BIAO", "XUE", "MAN", "MIN", "YONG", "GUI", "SHAN", "ZUN",
    "LI", "DA", "YANG", "DA", "QIAO", "MAN", "JIAN", "JU", "ROU", "GOU", "BEI", "JIE", "TOU", "KU", "GU", "DI", "HOU",
    "GE", "KE", "BI", "LOU", "QIA", "KUAN", "BIN", "DU", "MEI", "BA", "YAN", "LIANG", "XIAO", "WANG", "CHI", "XIANG",
    "YAN", "TIE", "TAO", "YONG", "BIAO", "KUN", "MAO", "RAN", "TIAO", "JI", "ZI", "XIU", "QUAN", "JIU", "BIN", "HUAN",
    "LIE", "MO", "HUI", "MI", "JI", "JUN", "ZHU", "MI", "QI", "AO", "SHE", "LIN", "DAI", "CHU", "YOU", "XIA", "YI",
    "QU", "DU", "LI", "QING", "CAN", "AN", "FEN", "YOU", "WU", "YAN", "XI", "QIU", "HAN", "ZHA",
};

/// Both levels from row 16 on, 94 to a row; an empty cell is a space.
inline constexpr char16_t characters[] =
    u"啊阿埃挨哎唉哀皑癌蔼矮艾碍爱隘鞍氨安俺按暗岸胺案肮昂盎凹敖熬翱袄傲奥懊澳芭捌扒叭吧笆八疤巴拔跋"
    u"靶把耙坝霸罢爸白柏百摆佰败拜稗斑班搬扳般颁板版扮拌伴瓣半办绊邦帮梆榜膀绑棒磅蚌镑傍谤苞胞包褒剥"
    u"薄雹保堡饱宝抱报暴豹鲍爆杯碑悲卑北辈背贝钡倍狈备惫焙被奔苯本笨崩绷甭泵蹦迸逼鼻比鄙笔彼碧蓖蔽毕"
    u"毙毖币庇痹闭敝弊必辟壁臂避陛鞭边编贬扁便变卞辨辩辫遍标彪膘表鳖憋别瘪彬斌濒滨宾摈兵冰柄丙秉饼炳"
    u"病并玻菠播拨钵波博勃搏铂箔伯帛舶脖膊渤泊驳捕卜哺补埠不布步簿部怖擦猜裁材才财睬踩采彩菜蔡餐参蚕"
    u"残惭惨灿苍舱仓沧藏操糙槽曹草厕策侧册测层蹭插叉茬茶查碴搽察岔差诧拆柴豺搀掺蝉馋谗缠铲产阐颤昌猖"
    u"场尝常长偿肠厂敞畅唱倡超抄钞朝嘲潮巢吵炒车扯撤掣彻澈郴臣辰尘晨忱沉陈趁衬撑称城橙成呈乘程惩澄诚"
    u"承逞骋秤吃痴持匙池迟弛驰耻齿侈尺赤翅斥炽充冲虫崇宠抽酬畴踌稠愁筹仇绸瞅丑臭初出橱厨躇锄雏滁除楚"
    u"础储矗搐触处揣川穿椽传船喘串疮窗幢床闯创吹炊捶锤垂春椿醇唇淳纯蠢戳绰疵茨磁雌辞慈瓷词此刺赐次聪"
    u"葱囱匆从丛凑粗醋簇促蹿篡窜摧崔催脆瘁粹淬翠村存寸磋撮搓措挫错搭达答瘩打大呆歹傣戴带殆代贷袋待逮"
    u"怠耽担丹单郸掸胆旦氮但惮淡诞弹蛋当挡党荡档刀捣蹈倒岛祷导到稻悼道盗德得的蹬灯登等瞪凳邓堤低滴迪"
    u"敌笛狄涤翟嫡抵底地蒂第帝弟递缔颠掂滇碘点典靛垫电佃甸店惦奠淀殿碉叼雕凋刁掉吊钓调跌爹碟蝶迭谍叠"
    u"丁盯叮钉顶鼎锭定订丢东冬董懂动栋侗恫冻洞兜抖斗陡豆逗痘都督毒犊独读堵睹赌杜镀肚度渡妒端短锻段断"
    u"缎堆兑队对墩吨蹲敦顿囤钝盾遁掇哆多夺垛躲朵跺舵剁惰堕蛾峨鹅俄额讹娥恶厄扼遏鄂饿恩而儿耳尔饵洱二"
    u"贰发罚筏伐乏阀法珐藩帆番翻樊矾钒繁凡烦反返范贩犯饭泛坊芳方肪房防妨仿访纺放菲非啡飞肥匪诽吠肺废"
    u"沸费芬酚吩氛分纷坟焚汾粉奋份忿愤粪丰封枫蜂峰锋风疯烽逢冯缝讽奉凤佛否夫敷肤孵扶拂辐幅氟符伏俘服"
    u"浮涪福袱弗甫抚辅俯釜斧脯腑府腐赴副覆赋复傅付阜父腹负富讣附妇缚咐噶嘎该改概钙盖溉干甘杆柑竿肝赶"
    u"感秆敢赣冈刚钢缸肛纲岗港杠篙皋高膏羔糕搞镐稿告哥歌搁戈鸽胳疙割革葛格蛤阁隔铬个各给根跟耕更庚羹"
    u"埂耿梗工攻功恭龚供躬公宫弓巩汞拱贡共钩勾沟苟狗垢构购够辜菇咕箍估沽孤姑鼓古蛊骨谷股故顾固雇刮瓜"
    u"剐寡挂褂乖拐怪棺关官冠观管馆罐惯灌贯光广逛瑰规圭硅归龟闺轨鬼诡癸桂柜跪贵刽辊滚棍锅郭国果裹过哈"
    u"骸孩海氦亥害骇酣憨邯韩含涵寒函喊罕翰撼捍旱憾悍焊汗汉夯杭航壕嚎豪毫郝好耗号浩呵喝荷菏核禾和何合"
    u"盒貉阂河涸赫褐鹤贺嘿黑痕很狠恨哼亨横衡恒轰哄烘虹鸿洪宏弘红喉侯猴吼厚候后呼乎忽瑚壶葫胡蝴狐糊湖"
    u"弧虎唬护互沪户花哗华猾滑画划化话槐徊怀淮坏欢环桓还缓换患唤痪豢焕涣宦幻荒慌黄磺蝗簧皇凰惶煌晃幌"
    u"恍谎灰挥辉徽恢蛔回毁悔慧卉惠晦贿秽会烩汇讳诲绘荤昏婚魂浑混豁活伙火获或惑霍货祸击圾基机畸稽积箕"
    u"肌饥迹激讥鸡姬绩缉吉极棘辑籍集及急疾汲即嫉级挤几脊己蓟技冀季伎祭剂悸济寄寂计记既忌际妓继纪嘉枷"
    u"夹佳家加荚颊贾甲钾假稼价架驾嫁歼监坚尖笺间煎兼肩艰奸缄茧检柬碱硷拣捡简俭剪减荐槛鉴践贱见键箭件"
    u"健舰剑饯渐溅涧建僵姜将浆江疆蒋桨奖讲匠酱降蕉椒礁焦胶交郊浇骄娇嚼搅铰矫侥脚狡角饺缴绞剿教酵轿较"
    u"叫窖揭接皆秸街阶截劫节桔杰捷睫竭洁结解姐戒藉芥界借介疥诫届巾筋斤金今津襟紧锦仅谨进靳晋禁近烬浸"
    u"尽劲荆兢茎睛晶鲸京惊精粳经井警景颈静境敬镜径痉靖竟竞净炯窘揪究纠玖韭久灸九酒厩救旧臼舅咎就疚鞠"
    u"拘狙疽居驹菊局咀矩举沮聚拒据巨具距踞锯俱句惧炬剧捐鹃娟倦眷卷绢撅攫抉掘倔爵觉决诀绝均菌钧军君峻"
    u"俊竣浚郡骏喀咖卡咯开揩楷凯慨刊堪勘坎砍看康慷糠扛抗亢炕考拷烤靠坷苛柯棵磕颗科壳咳可渴克刻客课肯"
    u"啃垦恳坑吭空恐孔控抠口扣寇枯哭窟苦酷库裤夸垮挎跨胯块筷侩快宽款匡筐狂框矿眶旷况亏盔岿窥葵奎魁傀"
    u"馈愧溃坤昆捆困括扩廓阔垃拉喇蜡腊辣啦莱来赖蓝婪栏拦篮阑兰澜谰揽览懒缆烂滥琅榔狼廊郎朗浪捞劳牢老"
    u"佬姥酪烙涝勒乐雷镭蕾磊累儡垒擂肋类泪棱楞冷厘梨犁黎篱狸离漓理李里鲤礼莉荔吏栗丽厉励砾历利傈例俐"
    u"痢立粒沥隶力璃哩俩联莲连镰廉怜涟帘敛脸链恋炼练粮凉梁粱良两辆量晾亮谅撩聊僚疗燎寥辽潦了撂镣廖料"
    u"列裂烈劣猎琳林磷霖临邻鳞淋凛赁吝拎玲菱零龄铃伶羚凌灵陵岭领另令溜琉榴硫馏留刘瘤流柳六龙聋咙笼窿"
    u"隆垄拢陇楼娄搂篓漏陋芦卢颅庐炉掳卤虏鲁麓碌露路赂鹿潞禄录陆戮驴吕铝侣旅履屡缕虑氯律率滤绿峦挛孪"
    u"滦卵乱掠略抡轮伦仑沦纶论萝螺罗逻锣箩骡裸落洛骆络妈麻玛码蚂马骂嘛吗埋买麦卖迈脉瞒馒蛮满蔓曼慢漫"
    u"谩芒茫盲氓忙莽猫茅锚毛矛铆卯茂冒帽貌贸么玫枚梅酶霉煤没眉媒镁每美昧寐妹媚门闷们萌蒙檬盟锰猛梦孟"
    u"眯醚靡糜迷谜弥米秘觅泌蜜密幂棉眠绵冕免勉娩缅面苗描瞄藐秒渺庙妙蔑灭民抿皿敏悯闽明螟鸣铭名命谬摸"
    u"摹蘑模膜磨摩魔抹末莫墨默沫漠寞陌谋牟某拇牡亩姆母墓暮幕募慕木目睦牧穆拿哪呐钠那娜纳氖乃奶耐奈南"
    u"男难囊挠脑恼闹淖呢馁内嫩能妮霓倪泥尼拟你匿腻逆溺蔫拈年碾撵捻念娘酿鸟尿捏聂孽啮镊镍涅您柠狞凝宁"
    u"拧泞牛扭钮纽脓浓农弄奴努怒女暖虐疟挪懦糯诺哦欧鸥殴藕呕偶沤啪趴爬帕怕琶拍排牌徘湃派攀潘盘磐盼畔"
    u"判叛乓庞旁耪胖抛咆刨炮袍跑泡呸胚培裴赔陪配佩沛喷盆砰抨烹澎彭蓬棚硼篷膨朋鹏捧碰坯砒霹批披劈琵毗"
    u"啤脾疲皮匹痞僻屁譬篇偏片骗飘漂瓢票撇瞥拼频贫品聘乒坪苹萍平凭瓶评屏坡泼颇婆破魄迫粕剖扑铺仆莆葡"
    u"菩蒲埔朴圃普浦谱曝瀑期欺栖戚妻七凄漆柒沏其棋奇歧畦崎脐齐旗祈祁骑起岂乞企启契砌器气迄弃汽泣讫掐"
    u"恰洽牵扦钎铅千迁签仟谦乾黔钱钳前潜遣浅谴堑嵌欠歉枪呛腔羌墙蔷强抢橇锹敲悄桥瞧乔侨巧鞘撬翘峭俏窍"
    u"切茄且怯窃钦侵亲秦琴勤芹擒禽寝沁青轻氢倾卿清擎晴氰情顷请庆琼穷秋丘邱球求囚酋泅趋区蛆曲躯屈驱渠"
    u"取娶龋趣去圈颧权醛泉全痊拳犬券劝缺炔瘸却鹊榷确雀裙群然燃冉染瓤壤攘嚷让饶扰绕惹热壬仁人忍韧任认"
    u"刃妊纫扔仍日戎茸蓉荣融熔溶容绒冗揉柔肉茹蠕儒孺如辱乳汝入褥软阮蕊瑞锐闰润若弱撒洒萨腮鳃塞赛三叁"
    u"伞散桑嗓丧搔骚扫嫂瑟色涩森僧莎砂杀刹沙纱傻啥煞筛晒珊苫杉山删煽衫闪陕擅赡膳善汕扇缮墒伤商赏晌上"
    u"尚裳梢捎稍烧芍勺韶少哨邵绍奢赊蛇舌舍赦摄射慑涉社设砷申呻伸身深娠绅神沈审婶甚肾慎渗声生甥牲升绳"
    u"省盛剩胜圣师失狮施湿诗尸虱十石拾时什食蚀实识史矢使屎驶始式示士世柿事拭誓逝势是嗜噬适仕侍释饰氏"
    u"市恃室视试收手首守寿授售受瘦兽蔬枢梳殊抒输叔舒淑疏书赎孰熟薯暑曙署蜀黍鼠属术述树束戍竖墅庶数漱"
    u"恕刷耍摔衰甩帅栓拴霜双爽谁水睡税吮瞬顺舜说硕朔烁斯撕嘶思私司丝死肆寺嗣四伺似饲巳松耸怂颂送宋讼"
    u"诵搜艘擞嗽苏酥俗素速粟僳塑溯宿诉肃酸蒜算虽隋随绥髓碎岁穗遂隧祟孙损笋蓑梭唆缩琐索锁所塌他它她塔"
    u"獭挞蹋踏胎苔抬台泰酞太态汰坍摊贪瘫滩坛檀痰潭谭谈坦毯袒碳探叹炭汤塘搪堂棠膛唐糖倘躺淌趟烫掏涛滔"
    u"绦萄桃逃淘陶讨套特藤腾疼誊梯剔踢锑提题蹄啼体替嚏惕涕剃屉天添填田甜恬舔腆挑条迢眺跳贴铁帖厅听烃"
    u"汀廷停亭庭挺艇通桐酮瞳同铜彤童桶捅筒统痛偷投头透凸秃突图徒途涂屠土吐兔湍团推颓腿蜕褪退吞屯臀拖"
    u"托脱鸵陀驮驼椭妥拓唾挖哇蛙洼娃瓦袜歪外豌弯湾玩顽丸烷完碗挽晚皖惋宛婉万腕汪王亡枉网往旺望忘妄威"
    u"巍微危韦违桅围唯惟为潍维苇萎委伟伪尾纬未蔚味畏胃喂魏位渭谓尉慰卫瘟温蚊文闻纹吻稳紊问嗡翁瓮挝蜗"
    u"涡窝我斡卧握沃巫呜钨乌污诬屋无芜梧吾吴毋武五捂午舞伍侮坞戊雾晤物勿务悟误昔熙析西硒矽晰嘻吸锡牺"
    u"稀息希悉膝夕惜熄烯溪汐犀檄袭席习媳喜铣洗系隙戏细瞎虾匣霞辖暇峡侠狭下厦夏吓掀锨先仙鲜纤咸贤衔舷"
    u"闲涎弦嫌显险现献县腺馅羡宪陷限线相厢镶香箱襄湘乡翔祥详想响享项巷橡像向象萧硝霄削哮嚣销消宵淆晓"
    u"小孝校肖啸笑效楔些歇蝎鞋协挟携邪斜胁谐写械卸蟹懈泄泻谢屑薪芯锌欣辛新忻心信衅星腥猩惺兴刑型形邢"
    u"行醒幸杏性姓兄凶胸匈汹雄熊休修羞朽嗅锈秀袖绣墟戌需虚嘘须徐许蓄酗叙旭序畜恤絮婿绪续轩喧宣悬旋玄"
    u"选癣眩绚靴薛学穴雪血勋熏循旬询寻驯巡殉汛训讯逊迅压押鸦鸭呀丫芽牙蚜崖衙涯雅哑亚讶焉咽阉烟淹盐严"
    u"研蜒岩延言颜阎炎沿奄掩眼衍演艳堰燕厌砚雁唁彦焰宴谚验殃央鸯秧杨扬佯疡羊洋阳氧仰痒养样漾邀腰妖瑶"
    u"摇尧遥窑谣姚咬舀药要耀椰噎耶爷野冶也页掖业叶曳腋夜液一壹医揖铱依伊衣颐夷遗移仪胰疑沂宜姨彝椅蚁"
    u"倚已乙矣以艺抑易邑屹亿役臆逸肄疫亦裔意毅忆义益溢诣议谊译异翼翌绎茵荫因殷音阴姻吟银淫寅饮尹引隐"
    u"印英樱婴鹰应缨莹萤营荧蝇迎赢盈影颖硬映哟拥佣臃痈庸雍踊蛹咏泳涌永恿勇用幽优悠忧尤由邮铀犹油游酉"
    u"有友右佑釉诱又幼迂淤于盂榆虞愚舆余俞逾鱼愉渝渔隅予娱雨与屿禹宇语羽玉域芋郁吁遇喻峪御愈欲狱育誉"
    u"浴寓裕预豫驭鸳渊冤元垣袁原援辕园员圆猿源缘远苑愿怨院曰约越跃钥岳粤月悦阅耘云郧匀陨允运蕴酝晕韵"
    u"孕匝砸杂栽哉灾宰载再在咱攒暂赞赃脏葬遭糟凿藻枣早澡蚤躁噪造皂灶燥责择则泽贼怎增憎曾赠扎喳渣札轧"
    u"铡闸眨栅榨咋乍炸诈摘斋宅窄债寨瞻毡詹粘沾盏斩辗崭展蘸栈占战站湛绽樟章彰漳张掌涨杖丈帐账仗胀瘴障"
    u"招昭找沼赵照罩兆肇召遮折哲蛰辙者锗蔗这浙珍斟真甄砧臻贞针侦枕疹诊震振镇阵蒸挣睁征狰争怔整拯正政"
    u"帧症郑证芝枝支吱蜘知肢脂汁之织职直植殖执值侄址指止趾只旨纸志挚掷至致置帜峙制智秩稚质炙痔滞治窒"
    u"中盅忠钟衷终种肿重仲众舟周州洲诌粥轴肘帚咒皱宙昼骤珠株蛛朱猪诸诛逐竹烛煮拄瞩嘱主著柱助蛀贮铸筑"
    u"住注祝驻抓爪拽专砖转撰赚篆桩庄装妆撞壮状椎锥追赘坠缀谆准捉拙卓桌琢茁酌啄着灼浊兹咨资姿滋淄孜紫"
    u"仔籽滓子自渍字鬃棕踪宗综总纵邹走奏揍租足卒族祖诅阻组钻纂嘴醉最罪尊遵昨左佐柞做作坐座     "
    u"亍丌兀丐廿卅丕亘丞鬲孬噩丨禺丿匕乇夭爻卮氐囟胤馗毓睾鼗丶亟鼐乜乩亓芈孛啬嘏仄厍厝厣厥厮靥赝匚叵"
    u"匦匮匾赜卦卣刂刈刎刭刳刿剀剌剞剡剜蒯剽劂劁劐劓冂罔亻仃仉仂仨仡仫仞伛仳伢佤仵伥伧伉伫佞佧攸佚佝"
    u"佟佗伲伽佶佴侑侉侃侏佾佻侪佼侬侔俦俨俪俅俚俣俜俑俟俸倩偌俳倬倏倮倭俾倜倌倥倨偾偃偕偈偎偬偻傥傧"
    u"傩傺僖儆僭僬僦僮儇儋仝氽佘佥俎龠汆籴兮巽黉馘冁夔勹匍訇匐凫夙兕亠兖亳衮袤亵脔裒禀嬴蠃羸冫冱冽冼"
    u"凇冖冢冥讠讦讧讪讴讵讷诂诃诋诏诎诒诓诔诖诘诙诜诟诠诤诨诩诮诰诳诶诹诼诿谀谂谄谇谌谏谑谒谔谕谖谙"
    u"谛谘谝谟谠谡谥谧谪谫谮谯谲谳谵谶卩卺阝阢阡阱阪阽阼陂陉陔陟陧陬陲陴隈隍隗隰邗邛邝邙邬邡邴邳邶邺"
    u"邸邰郏郅邾郐郄郇郓郦郢郜郗郛郫郯郾鄄鄢鄞鄣鄱鄯鄹酃酆刍奂劢劬劭劾哿勐勖勰叟燮矍廴凵凼鬯厶弁畚巯"
    u"坌垩垡塾墼壅壑圩圬圪圳圹圮圯坜圻坂坩垅坫垆坼坻坨坭坶坳垭垤垌垲埏垧垴垓垠埕埘埚埙埒垸埴埯埸埤埝"
    u"堋堍埽埭堀堞堙塄堠塥塬墁墉墚墀馨鼙懿艹艽艿芏芊芨芄芎芑芗芙芫芸芾芰苈苊苣芘芷芮苋苌苁芩芴芡芪芟"
    u"苄苎芤苡茉苷苤茏茇苜苴苒苘茌苻苓茑茚茆茔茕苠苕茜荑荛荜茈莒茼茴茱莛荞茯荏荇荃荟荀茗荠茭茺茳荦荥"
    u"荨茛荩荬荪荭荮莰荸莳莴莠莪莓莜莅荼莶莩荽莸荻莘莞莨莺莼菁萁菥菘堇萘萋菝菽菖萜萸萑萆菔菟萏萃菸菹"
    u"菪菅菀萦菰菡葜葑葚葙葳蒇蒈葺蒉葸萼葆葩葶蒌蒎萱葭蓁蓍蓐蓦蒽蓓蓊蒿蒺蓠蒡蒹蒴蒗蓥蓣蔌甍蔸蓰蔹蔟蔺"
    u"蕖蔻蓿蓼蕙蕈蕨蕤蕞蕺瞢蕃蕲蕻薤薨薇薏蕹薮薜薅薹薷薰藓藁藜藿蘧蘅蘩蘖蘼廾弈夼奁耷奕奚奘匏尢尥尬尴"
    u"扌扪抟抻拊拚拗拮挢拶挹捋捃掭揶捱捺掎掴捭掬掊捩掮掼揲揸揠揿揄揞揎摒揆掾摅摁搋搛搠搌搦搡摞撄摭撖"
    u"摺撷撸撙撺擀擐擗擤擢攉攥攮弋忒甙弑卟叱叽叩叨叻吒吖吆呋呒呓呔呖呃吡呗呙吣吲咂咔呷呱呤咚咛咄呶呦"
    u"咝哐咭哂咴哒咧咦哓哔呲咣哕咻咿哌哙哚哜咩咪咤哝哏哞唛哧唠哽唔哳唢唣唏唑唧唪啧喏喵啉啭啁啕唿啐唼"
    u"唷啖啵啶啷唳唰啜喋嗒喃喱喹喈喁喟啾嗖喑啻嗟喽喾喔喙嗪嗷嗉嘟嗑嗫嗬嗔嗦嗝嗄嗯嗥嗲嗳嗌嗍嗨嗵嗤辔嘞"
    u"嘈嘌嘁嘤嘣嗾嘀嘧嘭噘嘹噗嘬噍噢噙噜噌噔嚆噤噱噫噻噼嚅嚓嚯囔囗囝囡囵囫囹囿圄圊圉圜帏帙帔帑帱帻帼"
    u"帷幄幔幛幞幡岌屺岍岐岖岈岘岙岑岚岜岵岢岽岬岫岱岣峁岷峄峒峤峋峥崂崃崧崦崮崤崞崆崛嵘崾崴崽嵬嵛嵯"
    u"嵝嵫嵋嵊嵩嵴嶂嶙嶝豳嶷巅彳彷徂徇徉後徕徙徜徨徭徵徼衢彡犭犰犴犷犸狃狁狎狍狒狨狯狩狲狴狷猁狳猃狺"
    u"狻猗猓猡猊猞猝猕猢猹猥猬猸猱獐獍獗獠獬獯獾舛夥飧夤夂饣饧饨饩饪饫饬饴饷饽馀馄馇馊馍馐馑馓馔馕庀"
    u"庑庋庖庥庠庹庵庾庳赓廒廑廛廨廪膺忄忉忖忏怃忮怄忡忤忾怅怆忪忭忸怙怵怦怛怏怍怩怫怊怿怡恸恹恻恺恂"
    u"恪恽悖悚悭悝悃悒悌悛惬悻悱惝惘惆惚悴愠愦愕愣惴愀愎愫慊慵憬憔憧憷懔懵忝隳闩闫闱闳闵闶闼闾阃阄阆"
    u"阈阊阋阌阍阏阒阕阖阗阙阚丬爿戕氵汔汜汊沣沅沐沔沌汨汩汴汶沆沩泐泔沭泷泸泱泗沲泠泖泺泫泮沱泓泯泾"
    u"洹洧洌浃浈洇洄洙洎洫浍洮洵洚浏浒浔洳涑浯涞涠浞涓涔浜浠浼浣渚淇淅淞渎涿淠渑淦淝淙渖涫渌涮渫湮湎"
    u"湫溲湟溆湓湔渲渥湄滟溱溘滠漭滢溥溧溽溻溷滗溴滏溏滂溟潢潆潇漤漕滹漯漶潋潴漪漉漩澉澍澌潸潲潼潺濑"
    u"濉澧澹澶濂濡濮濞濠濯瀚瀣瀛瀹瀵灏灞宀宄宕宓宥宸甯骞搴寤寮褰寰蹇謇辶迓迕迥迮迤迩迦迳迨逅逄逋逦逑"
    u"逍逖逡逵逶逭逯遄遑遒遐遨遘遢遛暹遴遽邂邈邃邋彐彗彖彘尻咫屐屙孱屣屦羼弪弩弭艴弼鬻屮妁妃妍妩妪妣"
    u"妗姊妫妞妤姒妲妯姗妾娅娆姝娈姣姘姹娌娉娲娴娑娣娓婀婧婊婕娼婢婵胬媪媛婷婺媾嫫媲嫒嫔媸嫠嫣嫱嫖嫦"
    u"嫘嫜嬉嬗嬖嬲嬷孀尕尜孚孥孳孑孓孢驵驷驸驺驿驽骀骁骅骈骊骐骒骓骖骘骛骜骝骟骠骢骣骥骧纟纡纣纥纨纩"
    u"纭纰纾绀绁绂绉绋绌绐绔绗绛绠绡绨绫绮绯绱绲缍绶绺绻绾缁缂缃缇缈缋缌缏缑缒缗缙缜缛缟缡缢缣缤缥缦"
    u"缧缪缫缬缭缯缰缱缲缳缵幺畿巛甾邕玎玑玮玢玟珏珂珑玷玳珀珉珈珥珙顼琊珩珧珞玺珲琏琪瑛琦琥琨琰琮琬"
    u"琛琚瑁瑜瑗瑕瑙瑷瑭瑾璜璎璀璁璇璋璞璨璩璐璧瓒璺韪韫韬杌杓杞杈杩枥枇杪杳枘枧杵枨枞枭枋杷杼柰栉柘"
    u"栊柩枰栌柙枵柚枳柝栀柃枸柢栎柁柽栲栳桠桡桎桢桄桤梃栝桕桦桁桧桀栾桊桉栩梵梏桴桷梓桫棂楮棼椟椠棹"
    u"椤棰椋椁楗棣椐楱椹楠楂楝榄楫榀榘楸椴槌榇榈槎榉楦楣楹榛榧榻榫榭槔榱槁槊槟榕槠榍槿樯槭樗樘橥槲橄"
    u"樾檠橐橛樵檎橹樽樨橘橼檑檐檩檗檫猷獒殁殂殇殄殒殓殍殚殛殡殪轫轭轱轲轳轵轶轸轷轹轺轼轾辁辂辄辇辋"
    u"辍辎辏辘辚軎戋戗戛戟戢戡戥戤戬臧瓯瓴瓿甏甑甓攴旮旯旰昊昙杲昃昕昀炅曷昝昴昱昶昵耆晟晔晁晏晖晡晗"
    u"晷暄暌暧暝暾曛曜曦曩贲贳贶贻贽赀赅赆赈赉赇赍赕赙觇觊觋觌觎觏觐觑牮犟牝牦牯牾牿犄犋犍犏犒挈挲掰"
    u"搿擘耄毪毳毽毵毹氅氇氆氍氕氘氙氚氡氩氤氪氲攵敕敫牍牒牖爰虢刖肟肜肓肼朊肽肱肫肭肴肷胧胨胩胪胛胂"
    u"胄胙胍胗朐胝胫胱胴胭脍脎胲胼朕脒豚脶脞脬脘脲腈腌腓腴腙腚腱腠腩腼腽腭腧塍媵膈膂膑滕膣膪臌朦臊膻"
    u"臁膦欤欷欹歃歆歙飑飒飓飕飙飚殳彀毂觳斐齑斓於旆旄旃旌旎旒旖炀炜炖炝炻烀炷炫炱烨烊焐焓焖焯焱煳煜"
    u"煨煅煲煊煸煺熘熳熵熨熠燠燔燧燹爝爨灬焘煦熹戾戽扃扈扉礻祀祆祉祛祜祓祚祢祗祠祯祧祺禅禊禚禧禳忑忐"
    u"怼恝恚恧恁恙恣悫愆愍慝憩憝懋懑戆肀聿沓泶淼矶矸砀砉砗砘砑斫砭砜砝砹砺砻砟砼砥砬砣砩硎硭硖硗砦硐"
    u"硇硌硪碛碓碚碇碜碡碣碲碹碥磔磙磉磬磲礅磴礓礤礞礴龛黹黻黼盱眄眍盹眇眈眚眢眙眭眦眵眸睐睑睇睃睚睨"
    u"睢睥睿瞍睽瞀瞌瞑瞟瞠瞰瞵瞽町畀畎畋畈畛畲畹疃罘罡罟詈罨罴罱罹羁罾盍盥蠲钅钆钇钋钊钌钍钏钐钔钗钕"
    u"钚钛钜钣钤钫钪钭钬钯钰钲钴钶钷钸钹钺钼钽钿铄铈铉铊铋铌铍铎铐铑铒铕铖铗铙铘铛铞铟铠铢铤铥铧铨铪"
    u"铩铫铮铯铳铴铵铷铹铼铽铿锃锂锆锇锉锊锍锎锏锒锓锔锕锖锘锛锝锞锟锢锪锫锩锬锱锲锴锶锷锸锼锾锿镂锵"
    u"镄镅镆镉镌镎镏镒镓镔镖镗镘镙镛镞镟镝镡镢镤镥镦镧镨镩镪镫镬镯镱镲镳锺矧矬雉秕秭秣秫稆嵇稃稂稞稔"
    u"稹稷穑黏馥穰皈皎皓皙皤瓞瓠甬鸠鸢鸨鸩鸪鸫鸬鸲鸱鸶鸸鸷鸹鸺鸾鹁鹂鹄鹆鹇鹈鹉鹋鹌鹎鹑鹕鹗鹚鹛鹜鹞鹣"
    u"鹦鹧鹨鹩鹪鹫鹬鹱鹭鹳疒疔疖疠疝疬疣疳疴疸痄疱疰痃痂痖痍痣痨痦痤痫痧瘃痱痼痿瘐瘀瘅瘌瘗瘊瘥瘘瘕瘙"
    u"瘛瘼瘢瘠癀瘭瘰瘿瘵癃瘾瘳癍癞癔癜癖癫癯翊竦穸穹窀窆窈窕窦窠窬窨窭窳衤衩衲衽衿袂袢裆袷袼裉裢裎裣"
    u"裥裱褚裼裨裾裰褡褙褓褛褊褴褫褶襁襦襻疋胥皲皴矜耒耔耖耜耠耢耥耦耧耩耨耱耋耵聃聆聍聒聩聱覃顸颀颃"
    u"颉颌颍颏颔颚颛颞颟颡颢颥颦虍虔虬虮虿虺虼虻蚨蚍蚋蚬蚝蚧蚣蚪蚓蚩蚶蛄蚵蛎蚰蚺蚱蚯蛉蛏蚴蛩蛱蛲蛭蛳"
    u"蛐蜓蛞蛴蛟蛘蛑蜃蜇蛸蜈蜊蜍蜉蜣蜻蜞蜥蜮蜚蜾蝈蜴蜱蜩蜷蜿螂蜢蝽蝾蝻蝠蝰蝌蝮螋蝓蝣蝼蝤蝙蝥螓螯螨蟒"
    u"蟆螈螅螭螗螃螫蟥螬螵螳蟋蟓螽蟑蟀蟊蟛蟪蟠蟮蠖蠓蟾蠊蠛蠡蠹蠼缶罂罄罅舐竺竽笈笃笄笕笊笫笏筇笸笪笙"
    u"笮笱笠笥笤笳笾笞筘筚筅筵筌筝筠筮筻筢筲筱箐箦箧箸箬箝箨箅箪箜箢箫箴篑篁篌篝篚篥篦篪簌篾篼簏簖簋"
    u"簟簪簦簸籁籀臾舁舂舄臬衄舡舢舣舭舯舨舫舸舻舳舴舾艄艉艋艏艚艟艨衾袅袈裘裟襞羝羟羧羯羰羲籼敉粑粝"
    u"粜粞粢粲粼粽糁糇糌糍糈糅糗糨艮暨羿翎翕翥翡翦翩翮翳糸絷綦綮繇纛麸麴赳趄趔趑趱赧赭豇豉酊酐酎酏酤"
    u"酢酡酰酩酯酽酾酲酴酹醌醅醐醍醑醢醣醪醭醮醯醵醴醺豕鹾趸跫踅蹙蹩趵趿趼趺跄跖跗跚跞跎跏跛跆跬跷跸"
    u"跣跹跻跤踉跽踔踝踟踬踮踣踯踺蹀踹踵踽踱蹉蹁蹂蹑蹒蹊蹰蹶蹼蹯蹴躅躏躔躐躜躞豸貂貊貅貘貔斛觖觞觚觜"
    u"觥觫觯訾謦靓雩雳雯霆霁霈霏霎霪霭霰霾龀龃龅龆龇龈龉龊龌黾鼋鼍隹隼隽雎雒瞿雠銎銮鋈錾鍪鏊鎏鐾鑫鱿"
    u"鲂鲅鲆鲇鲈稣鲋鲎鲐鲑鲒鲔鲕鲚鲛鲞鲟鲠鲡鲢鲣鲥鲦鲧鲨鲩鲫鲭鲮鲰鲱鲲鲳鲴鲵鲶鲷鲺鲻鲼鲽鳄鳅鳆鳇鳊鳋"
    u"鳌鳍鳎鳏鳐鳓鳔鳕鳗鳘鳙鳜鳝鳟鳢靼鞅鞑鞒鞔鞯鞫鞣鞲鞴骱骰骷鹘骶骺骼髁髀髅髂髋髌髑魅魃魇魉魈魍魑飨"
    u"餍餮饕饔髟髡髦髯髫髻髭髹鬈鬏鬓鬟鬣麽麾縻麂麇麈麋麒鏖麝麟黛黜黝黠黟黢黩黧黥黪黯鼢鼬鼯鼹鼷鼽鼾齄";

/// One for each ideograph from U+4E00 to U+9FA5.
inline constexpr char firstLetters[] =
    "ydkqsxhwzssxjbymgcczqpssqbycdscdqldylybsgjgyqzjjfgcclzzbwdwzjljpfyynwjjtmyyzwzhflyppqhgccyyymjqyxxgjxhsdsjnjjsmh"
    "mlzrxyfsngsyczqzggllyjlmyzssecykyyhqwjssggyxyqyjtwkdjhychmyxjtlxjyqbyxdldmrrjjwysrldzjpcbzjjbrcfslbczstzfxxthtrq"
    "ggbdlyccscymmrfcyqzpwwjjyfcrwfdfzqpyddwyxkyjawjffxjpdftzyhhycyswccyxsclcxxwzzxnbgnnxbxlzsqcbsjpysyzdhmdzbqbzcwdz"
    "zyytzhbtsyyfzgntnxqywqskbphhlxgybfmjebjhhgqtjcysxstkzglyckglysmzxyalmeldccxgzyrcxsdltjzcqkcnnjwhjczzcqljststbnxb"
    "tyxceqxgkwjyflzqlyhjqspsfxlfpbyqxxxydcczylllsjxfhjxpjbcffyabyxbhczbjyclwlczggbtssmdtjcxpthyqtgjjscjfzkjzjqnlzwls"
    "lhdzbwjncjzyzsqnycqyrzcjjwybrtwpyftwexcskdzctbxhyzcyyjxzcfbzzmjyxxcdczottbzljwfcgszsxfyrlnyjmbdthjxsqjccsbxyytsy"
    "fbjdztgbcnclcyzzbsacyzzscjcshzqydxlbpjllmqxtydzxsqjtzpxlcglqccwjbhctdjjsfxjejjtlbgxsxjmyjjqpfzasyjncydjxkjcdjszc"
    "bartcclnjqmwnqnclllkbybzzsyhqcltwlccrshllzntylnewyzyxczxxgdkdmtcedejtsyyssdqdfmsdbjlhrwnqlybglxhlgtgxbqjdzfyjsjy"
    "jcjmrnymgrcjczgjmzmgxmmryxkjnymsgmzjymklfxmbdtgfbhcjhkylpfmdxlqjjsmtqgzsjlqdldgjycalcmzcsdjllnxdjffffjczfmzffpfk"
    "hkgdpqxktacjdhhzdddrrcfqyjkqccwjdxhwjlyllzgcfcqdsmlzpbjjplsbcjggdckkdezsqsckjgcgkdjtjllzycxklqscgjcltfpcqczgwbjd"
    "qsdjjbyjhsjddwgfsjgdkccctllpspkjgqjhzzljplgjgjjthjjyjzcjmlzlyqbgjwmljkxzdznjqsyzmljlljkywxmkjlhskjgbmclyymkxjqlb"
    "mclkmdxxkwyxwslmlpsjqjcqxyjfjtjdxmxxllcrqbsyjbgwywxggbcyxpjtgpepfgdjgbhbnsfjyzjkjkhxqfgqzkfhygkhdgllsdjjxpqykybn"
    "qsxqnszswhbsxwhxwbzzxdmndjbsbkbbzklylxgwxjjwaqzmywsjqlcjxxjqwjeqxscwetlzhlyyysdzpyqyzcptlshtzcfycyxyljsdcjjagysl"
    "cllyyysglrqqeldxzsccccadycjysfsgbfrsszqsbxxpsjwsdrckgjlgdkzjzbdktcsyqpyhstcldjlhmxmcgxyzhjdctmhltxzxylymohyjclty"
    "fbqqjbfbdfehtksqhzywwcnxxcdwhhwgyjlegmdqcwgfjhcsntwydolbygwqwesjpwnmlrydzsztxyqpzgcwxhngpyxshmdqjhztdppbfyhzhhjy"
    "fdzwkgkzbldntsxhqeegzxylzmmzyjzgszxhhkhtxexxgylyapsthxdwhzydpxagkydxbhnhxkdfjnmyhylpmgocslnzhkxxlbzzlbmlsfbhhgsg"
    "yyggbhscyajtxwlxtzqcwzydqdqmmgdqllszhlsjzwfjhqswscelqazynytlsxthaznkzzsdhlacxtwwcsgqqtddyzbcchyqzflxpslzygpzszng"
    "lydqcbdlxjtctajdkywnsyzljhhdzcwnyyzyomhychhhxhjkzwsxhdnxlyscqydpclyzwmypbkxyjlkzhtyhaxqsyshxasmchkdscrswjpwqsgzj"
    "lwwschsjhsqnhzsngndaqtbaalzzmsstdqjcjktscjaxplggxhhgoxzcxpdmmhldgtybysjmxhmrcplxjzckzxshflqxccdhxezfchzccdytcjyx"
    "qhlxdhypjqxnlsyydzozjnhxqezysjyayjkypdghddxsppyzndlthrhxydpcjjhtcxmctlhbynyhmhzllhnxmylllmdcppxhmxdkycyrdltxjchh"
    "znxclcclylnzsxzjzzlnnllwhyqsnjhxynttdkyjpychhyegkcttwlgqrlggtgtygyhpyhylqyqgcwyqkpyyyttttlhyhlltyttsplkyzwgywgpy"
    "dqqzzdqxskcqnmjjzzbxyqmjrtfbbtkhzkbjdjjkdjjtlbwfzpbtkqtztgpdgntpjyfalqmkgxbcclzfhzclllladpmxdjhlcclgyhdzfgyddgcy"
    "yfgydxkssebdhykdkdkhnaxxybfbyyhxcqgabfqyjjdmljcsjzllbchbsxgjyndybyqspqwjlzkcddtaccbkzdyzypjzqsjnkktknjdjgyepgtlf"
    "yqkasdntcyhblgdzhbbydmjrygkzyheyybcmcdtyfzjjhgcjplxhldwxjjkytcyksssmtwcttqzlzbszdtwzxgzagyktywxlhlcpbclloqmmzssl"
    "cmbjcszzkydczxgqjdsmcytzqqlwzqzxssbpkdfqmddzdsddtdmfhtdyzjaqjqkypbdjyyxtljhdrqxxxhaydhrjlklytwhllrllrcxylbwsrszz"
    "symkzzhhkyhxksmzsyzgcjfbzbsqlfcxxxnxkxwymsddyqwggqmmyhcdzttfgyyhgstttybykjdhkyjbelhdypjqnfxfdqkzhqkzbyjtzbxhfdxb"
    "daswhawajldyjsfhbldnndnqjtjnchxfjsrfwhzfmdrfjyhwzpdjkzyjymfcyznynxfbytfwfwygdbnzzzdnytxzemmqbsqehxfzmbmflzzsrsym"
    "jgsxwzjsprydjsjgxhjjgljjynzjjxhgjkymlpeyycsysgqzswhwlyrjlpxslcxmfsmwkcctnxnynpnjszhdzeptxmwywayysywlxjqzqxzdclae"
    "elmcpjpclwbxsqhfwrtffjtnqjhjqdxhwlbycnfjlalkyyjldxhhycstdywncjtxywdrmdrqhwqcmfjdyzmhmayxjwmyzqsxtlmrspwwchajbxtg"
    "cypxyyrrclmpamgkqjszyjrmyjsnxtplnbappypylxmyzkynldgyjzczhnlmzhhanqmpgwqtzmxxmllhgdzxyhxkrxycjmffxyhjfsbssqlhxndy"
    "cannmtcjcyprrnytyqnyymbmsxndlylysljnlqyshqmllyzlzjjjkymzcsfbzxxmstbjgnxyzhlsnmcqscyznfzlxbrnnnylmnrtgzqysatswryh"
    "yjzmzdhzgzdwybsscskxsyhytsxgcqgxzzbhyxjscrhmkkbsczjyjymkqhzjfnbhmqhysnjnzybknqmcjgqhwlsnzswxkhljhyybqcbfcdsxdlds"
    "pfzfskjjzwzxsddxjseeegjscssmgclxxkywyllymwwwgydkzjgggtggsycknjwnjpcxbjjtqtjwdsspjxzxnzxwmelptfsxtllxcljxjjljsxct"
    "nswxlehhlyqrwhsycsqrybyaywjejqfwqcqqcjqgxaldbzzyjgkgxpltqyfxjltpadkyqhpmatlcpdhkxmtxybhblefxdleegqdymsawhzmljtwy"
    "qxlyjzljeeyxbqqffnlyxrdsctgjgxyylkllxqkcctlhjlqmkkzgcyygllljdzgydhzwxpysjbzkdzgyzzhywyfqytyzszyezklymhjjhtsmqwyz"
    "lkyywzcsrkqyqltdxwcdrjklwsqzwbdcqyncjsrszjlkcdcdtlzzzacqqczddxyplxcbqjylzllljddzjgyjyjzyxnyyynxjxkxdazwyrdljyyyr"
    "jlglldrxjcykywnqcclddnyyykyckczhjxcclgzqjgjwppcqqjysbzzxyjxjbxjfzbsbdsfnsfpzxhdwztdmpptblzzbzdmyypqjrsdzsqzsqxbd"
    "gcpzswdwcsqzgmdhzxmwwfybpdgphtmjthzsmmbgzmbzjcfzhfcbbzmqcfmbcmcjxlgpnjbbxgyhyyjgptzgzmqbqdcgybjxlwzkydpdymgcftpf"
    "xyztzxdzxtgkmtybbclbjaskytssqyymscxfjeglsllszbqjjjaklyldlycctsxmcwfgkkbqxlllljyxtyltyxytdpjhnhgnkbyqnfjyyzbyyess"
    "essgdyhfhwtcjbsdzjtfdmxhcnjzymqwsrxjdzjqpdqbbsdjggfbkjbxdgjhmgwjjjgdllthzhhyyyyyysxwtyyyccbdbpypzyccztjfzywcbdlf"
    "wzcwjdxxhyhlhwczxjtczlcdpxdjczczlyxjjsjbhfxwpywxzptdzzbdccjhjhmlxbqxxbylrddgjrrctttgqsczwmxfytmwzcwjwxjywcskybzq"
    "ccttqnhxnkxxkhkfhtswoccjybcmpzzyjbnnzpbthhjdlscddytyfjpxyngfxbyqxcbhxcbsxtyzdmzysnxsxlhkmzxlthdhkghxjsshqyhhcjyx"
    "glhzxcsnhekdtgqxqypkdhextykcnymyyypkqyytjxzlthhqtbyqhxbmyhsqckwwyllhcyylnneqxqwmcfbdccmljggxdqktlxkgnqcdgzjwyjjl"
    "yhhqtttnwchhxcxwheszjydjccdbqcdgdnyxzdhcqrxcbmztqcbxwgqwyybxhmbymykdyecmqkyaqyngyzslfykkqgyssqyshjgjcnxkzycxsbky"
    "xhyylstycxqthysmgscpmmgcccccmtztasmgqzjhklosqylswtmqsyqkdzljqqyplcycztcqqpbbqjzclpkhqcyyxxdtdddsjcxffllchqxmjlwc"
    "jcxtspycxndtjshjwxdqqjckxyamylsjhmlalykxcyydmamdqmlmcznnyybzkkyflmchcmlhxrcjjhsylnmtjggzgywjxsrxcwjgjqhqzdqjdzjj"
    "zkjkgdzqgjjyjylhzxxcdqhhhestmhlfsbdjsyyshfyssczqlpbdrfrztzdkykgsctgkwdqzrkmsynbcrxqbjyfaxpzzedzcjykbcjwhyjbqdzyw"
    "nyszptdkzpfpbaztklqyhbbzpnbptyzzybhnydcpjmmcycqmcjfzzdcmnlfpbplngqjtbttajzpzbbdnjkljqylnbzqhksjznggqsczkyxchpzsn"
    "bcgzkddzqanzgjkdntlzldwjljzlywtxndjzjhxyatncbgtzcsskmnjpjytsrwxcfjwjjtkhtzplbhsnjzsyjbwbzyzlstlsbjhdwwqpslmmfbjd"
    "wajyzccjtbnnrzwqxcdslqgdsdpdzhjtqqpsqlyyjzlgyhszlctcbjtktyczjtqkbpjlgmjzdmcsgpynjzjjyyknhrpwszxmtncszzyxybyhyzax"
    "ywkcjtllckjjtjhgcxdxyqyczbywblwqcglzgjgqrqcczssbcrbcskydznljsqgxssjmecnstztpbdlthzwhqwqtzexnqczgweskssbybstscsjc"
    "cgbfsdqszlccglllzghzcthcnmjgyzaznmckcstjmmzckbjygqljyjppldxrgzyxccsnhshgdznlzhzjjcddcbcjflbfqbczzwpqdnhxljcthqwj"
    "gylnlszzpcjdscqqhjqkdxkpbajyemsmjtzdxlcjyryynwjbngzzkmjxltbsllrtpylcsznxjhllhyllqqzqlxymrcwcxsljmczltzldwdjjllnz"
    "ggqxppskygyggbfzpdkmwghcxmcgdxjmcjsdycabxjdlnbcddygskydjtxdjjyxmsaqazdzfslqxyjsjzylblxxwxqqzbjzlfbblylwdsljhxjyz"
    "jwtdjcyfqzqzzdcsxzzqlzcdzfchyspympqzmlpplffxjjnzzylsjyyqzfpfzksywjjjhrdjzzxtxxglghtdxcskyswmmtcwybazbjkshfhgcxmh"
    "fqhyxxyzftsjyzbxyxpzlchmzmbxhzzssyfdmncwdabazlxktcshhxkxjjzjsthygxsxyyhhhjwxkzxcsbzzwwhhcwtzzzpjxsnxqqjgzyzawllc"
    "wxzfxgyxyhxmkyyswsqmnjnaycyspmjkgwcqhylajjmzxhmmcnzhbhxclxtjpltxyjhdyylttxfszhyxxsjbjyayrsmxyplckdlyhlxrlnllstyz"
    "yyqygyhhsccsmcctzcxhyqfpyyrpfflfqtntszllzmhwtcjqyzwtllmlmdwmbzssmzrbpdddlgjjbxccsrzqqygwcsxfwzlxccrbtdzmcyggdlqs"
    "gtjmwljmymmsyhfbjdgyxccpshxczcsbsjwjgjmpbwaffyfnxhydxzylremzgzcyzsszdlljcsqfzxxkptxzgxjjgbmyyysnbdylbnlhbfzdcyfb"
    "mgqrrmsszxysgtznnydzzcdgbjafjbdknzblcsscpsgzycjszlmlrzzbzzldlsllysxsqzqlyxzlsgkbrxbrbzcycxzjzeeyfgklzlyyhgysgzlf"
    "jhgtgwkraajyzkzqtsshjjxdzyzkyjlzyrzdqqhgjzxsszbtkjpbfrtjxllfqwjgslqtymblpzdxtzagbdhzzrbgjhwnjtjxlhscfsmwlldqysjt"
    "xkzscfwjlbxftzlljzllqblcqmqqcgcdfpbbhzczjlpyygjdtgwdcfczqyyyqysrclqzfklzzzgffsqnwglhjycjjczlqzcyjbjzzbpdccmhjgxd"
    "qdgdlzqmfgpsytsdyfwwdjzjysxyycjcyhzwpbyhxrylybhkjksfxtzjmmchhlltnyymsxxyzpyjjycdyzwmtjjkqyrhllqxpsgtlwycljscbxjy"
    "zfnmlrgjjtyzbsyzmsjyjhgfzqmsyxrszcwtlrtqzsstkxgqggsptgcdnjsgcqcqhmxggztqydjkzdlbzsxjlhyqgggthqscpyhjhhgnygkggcmj"
    "dzllcclxqsftgzslllmlcskctbljzzszmmnytpzsxqhjcjyqxyexzqzcpshkzzysxcdfgmwqrllqxrfztlysdctmjcsjjdhjnxtnrztzfqrhqgll"
    "gcxszsjdjljcytsjtlnyxhszxcgjzyqpylfhdjsbpcczgjjjqzjqdybssllcmyttmqtbhjqnnygkynqyqmzgcjkpdcgmyzhqllsllclmholzgdyl"
    "fzsljcqzlylzcjeshnylljxgjxlyjyyyxnbcljsswcqqcjyllcldjyllzllbnylgqchxyyqoxccqkyjxxhyklksxayqccqkkkkcsgyxxyqxygwtj"
    "ohthxpxxcsshcyeychzzcbwqbbwjqcscszsslzylgdesjzmmymcytsdsxxscjpqqsqylyfzychdjdzywcbtjsydjhcyddjlbdjjsodzyqysqkxxd"
    "hhgqjyohdyxwgmmmajdybbbppbcmhcpljzsmtxerxjmhqdstpjdcbssmsssthjtslmmtrcplzszmlqdsdmjmqpnqdxcfynbfsdqqyxhyaykqyddl"
    "qyyysszbydslntfgtzqbzmchdhczcwfdxtmqqsphqwwxsrgjcwtjtzzqmgwjjrjhtqjbbgwzfxjhnqfxxqywyyhyccdydhhqmnmdmmcpbszppzzg"
    "lmzfollcfwhmmsjzttthlmyffytzzgzyskjjxqyjzqphmbzzlyghgfmshpcfzsnclpbqsnjszslxjfpmtyjygbxlldlxpzjypjyhhzcywhjylsje"
    "xfsszywxkzjlladtmlymqjpwxxhxsktqjezrpxxzghmhwqpwqlyjjqjjzszcfhjlchhnxjlqwzjhbmzyxbdhhypylhlhlgfwlcfyytlhjjcjmscp"
    "xstkpnhjxsntyxxtestjctlsslstdlllwwyhdhrjzsfgxssyczykwhtdhwjslhtzdqdjzxxqggyltzphcsqfzlnjtclzpfstpdynylgmjllycqhy"
    "nsbchylhqyqtmzybbywrfqykjsyslzdyjmpxyyssrhzjnyqtqdfzbwwdwwrxcwhgyhxmkmyyyhmsmzhngcepmlqqmtcwctmhmxjpjjhfxyyzsjch"
    "tybmstsyjdtjjqytlhynbyqzlcxcnzwsmylkfjxlwgbypjytysylymzckttwlgsmzsylmpwlzwxwqzssaqsyxyrhssntsrapccpwcmgdhhxzdzxf"
    "jhgzttsbjhgyglzysmyclllybtyxhbbzjkssdmalhhycfygmqypjycqxjllljgclzgqlycjcctotyxmtmshllwcgfxymzmklpszzzxhhjyslctyj"
    "cyhxsgyxzkxlzwpyjpdhjwpjpwsqqxlxxdhmrslzcyzwstcxkystzshbsccstplwsscjchjlcgchssphylhfhhxjsxyllnylmzdhzxylsxlwzyhc"
    "ldyahzcmddyspjtqjzlngjfsjshctsdszlblmssmnyymjqbjhrcwtyydchqljapzwbgqybkfcmjwlzllyylszydwhxpsbcmljpscgbhxlqhyrljx"
    "yswxhxzlldfhlslymjljyflyjycdrjlfsyzfsllcqyqfgjyhyszlylmstdjcyhbzllnwlxxygyyhbmgdhxxhhlzzjzxczzzcyqzfnjwpylcpkpyk"
    "pmclgkdgxzggwqbdxzzkzfbxxlzxjtpjpttbytszzdwslchzhsltjxhqlhyxxxywzyswtmzkhlxzxzpyhgchkjfsyhztjrlxfjxptztwhplyxfcr"
    "hxshxkjxxyhzjdxjwylhyhmjdbflkhtxcwhcfwjcfpqrxqxcyyyjygrpxgscsxngwchkzdxhflxxhjjbyzwtsxnncyjjymswzjqrmhxzwfqsylzj"
    "zgbhynslbgttcsebhxxwxyhhxyxnsqyxmlywrgyqlxbbcljsylpsytjzyhyzawlhorjmksczjxxxyxchcytryxqjddsjfslyltsffyxlmtyjmjjy"
    "yyxltzcsxqzlhzxlwyxzhdnlrxhxjcdyhlbrlmbrllaxksllljlyxxlycrylcjcgjcmtlzllcyzzpzpcyawhjjfybdyyzsepckzdqyqpbpcjpdcy"
    "zbdbbcyydycnnpjmtmlrmfmmgwygbsjgygsmdqqqztxmkqwgxllpjgzbqcdjjjfpkjkcxbljmswmdtqjxldlppbxcwkcqqbfqjczagzgmykbhyyh"
    "zykndkzmbpjyspxthlfpnyygxjdbkxnhhjhzjxstrstldxskzysybmxjlxyslbzyslhxjpfxbqnbylljqkygzmcyzzymccsldlhzgwfwyxzmwcxt"
    "ynxjhbyymcysbmhysmydyshqyzchmjjmzcaahcbjbbhplxtylsxsdjgjdhkxxtxxnbhnmlngsltxmrhnlxqjxmzllyswqgdlbjhdcgjyqycmhwfw"
    "jybbbyjmjwjmdpwhxqldyapdfxxbcgjspckrssyzjmslbzzjfljjjlgxzgyxyxlszqyxbexyxhgcxbpldyhwecdwwcjmbtxchxyqxllxflyxlljl"
    "ssfwdpzsmyjclmswtczbchqekcqbwlcgydblqppqzqfjqdjhymmcxtxdrmjwrhxcjzclqxdyynhyyhrslsrsywwzjymtltllgzqcjzyabsckzcjy"
    "ccqljsqxalmzyyywlwdxzxqdllqshgpjfjljhjabcqzdjgthhsstcyjlbswzlxzxrwgldlzrlzqtgsllllzlymxqgdzhgbdbhzpbrlwsxqbpfdwo"
    "fmwhlypcbjccldmbzpbzzlcyqxldomzblzwpdwyygdstthcsqsccrsssyslfybfntyjszdfndpthtzzmbblxlcmyffgtjjqwftmdpjwdnlbzcmmc"
    "tgbdzlqlpyfhsymjylsdchdzjwjcctljcldtljjcpddpjdsszynndbjlggjzxsxnlycybjjqxcbylzcfzppgkcxzdzfztjjfjsjxzbnzyjqttyjw"
    "htyczhymdjxttmpxsflzcdwslshxybzgtfmlcjtacbbmgdewycyzcdszcyhflyctygwhkjyylsjcxgywjcbhlcsnddbtzbsclyzczzssqdllmqyy"
    "hfllqllxfdyhabxggnywyypllsdldllbjcyxjzmlhljdxyyqytdlllbbgbfdfbbqjzzmdpjhgclgmjjpgaehhbwcqxaxhhhzchxyphjaxhlphjpg"
    "pzjqcqzgjjzzgzdmqyybzzphyhybwhazyjhykfgdpfqsdlzmljxjpgalxzdaglmdgxmwzqytxdxxpfdmmssympfmdmmkxksyzyshdzkjsysmmzzz"
    "msydnzzczxbmlstmddnmxckjmztyymzmzzmsshhdccjemxxkljstgwlsqlyjzllsjssdbpmhnlyjczyhmxxhgzcjmdhxtkgrmxfwmckmwkdcksxq"
    "mmmszzydkmsclcmpcgmwrpxqpzdsslcxkyxtmlgjyahzjgzqmcsnxyhmmpmlkjxmhlmlgmxctkzmjjyszjsyszhsyjzjcdajzybsdqjzgwzkgxfk"
    "dmsdjlfmehkzqkjbeypzyszcdwyjffmzjykttdzzefmzlbnpplplpbpszalltylkckqzkgenqlwagxxydpxlhsxqqwqykxqclhyxxmlyccwlymqy"
    "skychlcjnszkpyzkcqzqljbdmdjhlasqlbydwqlwdnbqcrydddtjybkbwszdxdtnpjdtctqdfxqqmgnseclstbhpwslctxxlpwydzklzygzcqapl"
    "lkccylbqmqczqcljslqzdjxldthpzqdljjxzqdjyzhkzljcyqdyjppypeakjyrmpcbymcxkllzllfqpylllmbsglcysslrsysqtmxyxqqzbdzrys"
    "yztffmzzsmzqhzssccmlyxwtpzgxzjgzgsjsgkddhtqggzllbjdzlcbzhyxyzhzfywxyzymsdbzzyjgtsmtfxqyxjscdgslnmdlrytzlryylxqht"
    "xsrtzcgyxbnqqzfhykmzjbzymkbpnlyzpblmcnqyzzzsjzhjctzhhyzzjrdyzhnfxglfxslkgjtctssyllgzrzbbjzzklpkbczyslxyxbjfpnjzz"
    "xcdwxzyjxzzdjjgggrsrjkmcmzjlsjywqshyhqjsxpjzzzlsnshrnypjtwchklbsrzlcxwjqxqkysjycztlqzybbybwzjqdwgyzcytjcjxckcwdk"
    "kzxsgkdzxwwyyjqyytcytdjlxwkczkklcclzcqqdzlqlcsfqchqhsfsmqzzllbjjzbsjhtsjdysjqjpdlzcdcwjkjzzlpycgmzwdjjbsjqzsyzyh"
    "hxcbbjydssddzncglqmbtsfcbfdzdlznfgfjgfsmptjqlmblgqcyyxbqkdxjqsrfkztjdhczklbsdzcfytplljgjhtxzcsszzxstcygkgckgyoqx"
    "jplzbbbgtgyjdgczqszlbjlsjfzgkqqjcgyczbzqtldxrjxbsxxpzxhyzyclwdsjjhxmfczpfzhqhqmqgkslyhtycgfrzgnqxclpdlbzcsczqllj"
    "blhbdcypczppdymtzsgyhckcpzjgslclnscdsldlxbmsdlddfjmkdjdhslzxlszqpqpgjllybdszgqlbzlslkyyhzttncjyqtzzfszqztlljtyyl"
    "lqllqyzqlbdzlslyyzymdfszsnhlxznczqzbbwskrfbcyzmthblgjpmczzcstlxshtzcyzlzblfeqhlxflcjlyljqcbzlzjghsstbrmhxzhjzclx"
    "fnbgxgtqjcztmsfzkjmssnxljkbhszxntnlzdntlmsjxgzjyjczxyhyhwrwwqnztnfjscpzshzjfyrdjsfscjzbjfzqzchzlxfxsbzqlzsgyftzd"
    "cszxzjbqmszkjrhxjzcgbjkhchgtjkjqglxbxfgdrtylxjxgdtsjxhjzjjcmzlcqsbtxhqgxttxhxftsdkfjhzyjfjxrzcdlllcqsqqzqwqxswqt"
    "wgwbzcgcllqzbclmqqtzgzxzxljfrmyzflxysqxxjkxrmjdcdmmyxbsqbhgcmwfwtgmxlzbyytgzyccdxyzxswgxyjyznbgpzjcqsyxcxrtfycgr"
    "hztxszzthcbfclsyxzljqmzlmplmxzjssflbysmyqhxjsxrxsqzzzsslyflczjrcrxhhzxqydshxsjjhzcxjbdynsysxjbqlpxzqpymlxzkyxlxc"
    "jlcycrxzzlldlllsjyhzxgyjwkjrwyhcpsgnrzlfzwfzznsxgxflzsxzzzbfcsyjdbrjkrdhhgxjljjtgxjxxstjtjxlyxqfcsgswmsbctlqzzwl"
    "zzkxjmltmjyhsddbxgzhdlbmyjfrzfcgclyjbpmlysmsxlszjqqhjzfxgfqfqbpxzgyyqxgztcqwyltlgwwgwhllfsfgzjmgmgbgtjfsyzzgzyza"
    "flsspmlbflcwbjzcljjmzlpjjlymqdmyyyfbgygqzglyzdxqyxrqqqhsxyyqqygjtyxfsfsllgnqcygycwfhcccfxbylypllzqxxxxxkqhhxshjd"
    "cfdsczjxcpzwhhhhhapylhalpqafyhxdyllkmzqgggddesrnndltzgchybpysqjjhclljtolnjpzljlhymheydydsqycddhgzpndzclzywllznte"
    "ytgxlhslpjjbdgwxpcdntjcklkclwkllcasstknzdnqnttlyyzssysszzryljqkcgbhhcrxrzydgrgcwcgzhfffppjfzynakrgywyqpqxxfkjtsz"
    "zxswzddfbbqtbgtzfznpzfpzxzpjszbmqhkcyxyldkljnypkyghgdcjxxeahpnzgctzcmxcxmmjxnkszqnmnlwbwwxjjyhclstmcsqdjcxxtpcnp"
    "dtnnpglllzcjlspblplkcdtnjnlyyrscffjfqwdpgzdwmnzcclodaxnssnyzrestyjwjyjdbcfxnmwttbqlwstszgybljpxglboclgpcbjftmxzl"
    "jylzxcltpnclcgxtfzjshcrxsfyszdkntlbyjcyjllstgqcbxnwzxbxklylhzlqzlnzcqwgzlgzjncjgcmnzzgjdzxtzjxycyycxxjyyxjjxsssj"
    "stssttppghtcsxwzdcsyfptfbchfbblzjclzzdbxgcxlqpxkfzflsyltywbmnjhskbmddbcysccldxycddqlyjjhmqllcsgljjsyfpyyccyltjan"
    "tjjpwycmmgqyysqdhqmzhszxpftwwzqswqrfkjlxjqqyfbrxjhhfwjgzyqacmyfrhcyybyqwlpexcczstyrltsdmqlykmbbgmyyjprknnbbsxyxb"
    "hyzdjdnghpmfsgbwfzmfjmmbcmzzcjjlcnyxyqgmlrygqccyhzlwjgcjcggmcjjfyzzjhycfrrcmtzqzxhfqgdjxccjeaqcrjthpljlszdjrbcqh"
    "jdzrhxlyxjsymhzydwldfryhbbydtssccwbxglpzmlzztqsscpjmmxjcsjytycghycjwsnsxlfemwjnmkllswtxhyyygcmmcwjdqdjzglljwjnkh"
    "pzggflccsczmcbltbhbqjxqdjpdjqtghglfqawbzyjjltstdhqhctcbchflqmpwdshyytqwcnztjtlbypbpdyyyxsqkxwyyflxxncwcxybmaelyk"
    "kjmzzzbrxyaqjfljpfhhhytzzxrgqqmhspgdzjwbwpjhzjdyscqwzkthxsqlzyymysdzgrxckkhjlwpysyscsyzlrmlqsyljxbcxtlhdqzpcycyk"
    "pppnsxfyzjjrcemhszmsxlxglrwgcstlrsxbygbzgztcpldjlslylymdtmtcpalcxpqjcjwtcyyzlblxbzlqmyljbghdslssdmxmbdczsxwhamlc"
    "zcpjmcnhjyjnsygchskqmzzqdllkablwjqsfmocdxjrrlyqchjmybyqlrhetfjzfrfksryxfjdwdsxxlwsqjyslyxwjhsnlxyyxhbhawhhjcxwmy"
    "ljcsqlkydttxbzsxfdxgxsjhhsxxybssxdpwncmrptjzczenygcxqfjxkjbdmljcmqqxloxslyxxlylljdzbtymhbfsttqqwlhogyblscalzxqlh"
    "twrrqhlstmypyxjjxmqsjpnbryxyjllyqylthylqyfmhkljdmllhfzwkzhljmlhljkljstlqxylmbhhlnlsxqchxcfxxlhyhjjgbyzzkbxscqdjq"
    "dsxjzsyhzhhmgsxcsymxfebcqwwrbpyyjqtyqcyjhqqzyhmwffhgzfrjfcdbxndqyzpcyhhjlfrzgppxzdbbgzqstlgdgylcqmgchhmfywlzyxkj"
    "lypqhsywmqqgqzmlzjnsqxjqsyjtcbehsxfssfxzwfllbcyyjdytdthwzsfjmqqyjlmqsxlldttkhhybfpwdyysqqrnqwlgwdebdwcyygcdlkjxt"
    "mxmyjsxhybrwfymwfrxyqmxysctzztfykmldhqdlwyqnlcryjblpsxcxywlsbrrjwxhqybhtydnhhgmmywytzcsqmtssccdalwztcpqpyjllqzyj"
    "swxwzzmmglmxclmxczmxmzsqtzppjqblpgxjzhfljjhycjsnxwcxsccdlxsyjdcqcxslqyclzxlzzxmxqrjmhrhzjphmfljlmlclqnldxzlllfyp"
    "ngjysxcqqdcmqjzzxhnpnxzmekmxxykyqlxsxtxjxyhwdcwdzhqyybgybcyscfgfsjnzdyzzjzxrzrqjjymcanhrjtldbpyzbstjhxxzypbdwfgz"
    "zrpymtngxzqbyxmbbfcckrjqjbjegrzgyclkxzdxkknsjkcljspgyyzlqqjybzssqlllkjfcbktylcccdblsppfylgydtzjyqggkqttfcxbdkdxx"
    "hybbfytyhbclpdytgdhryrnjsbtcsnyjqhklllzslydxxwbcjqsbxbfjzjcjdzfbxxbrmlazgcsnclbjdstblfrzdswsbxbcllxxlzdjzsjpylyx"
    "xyftfffbhjjjgbygjpmmmmsscljmtlyzjxswxtyledqpjmygqzjgdjlqjwjqllsdgjgygmscljjxdtygjqjqjcjzcjgdzdshqgsjggcjhqxsnjlz"
    "zbxhsgzxcxyljxyxyydfqqjhjfxdhctxjyrxysqtjxyefyyssyxjxncyzxfxcsyszxyyschshxzzzgzzzgfjdldylnpzgyjyzyyqzpbxqbdztzcz"
    "yxxyhhscxshcggqhjhgxwsztmzmehyxgebtylzkkwytjzrclekestdbcykqqsayxcjxwwgsbhjszsdhcsjkqcxswxfctynydpzcczjqtzwjqdzzz"
    "qzljchlsbhpydxpsxshhezdxfptjqyzzxhyaxncfzyyhxgnqmywxtzsjpkhhgymxmxqcxtsbcqsjyxhtyylybcqlmmszmjzjllcogxzaajzyhjmc"
    "hhcxzsxzdznleyjjzjbhzwzzsqtzpsxztdsxjjjznyazphhyysrnqdthzhayjyjhdzxzlswclybzyecwcycrylcxnhzydzydyjdfrjjhtrsqtxyx"
    "jrjhojynxelxsfsfjzghpzsxzszdzcqzbyyklsgsjhczshdgqgxyzgxchxzjwyqwgyhksseqzzndzfkwyssdclzstsymcdhjxxyweyxczaydmpxm"
    "dsxybsqmjmzjmtzqlpjyqzcgqhxjhhhxxhlhdldjqsldwbsxfzzyyschtytyjbhecxhjkgjfxbhyzjfxbwhbdzfyzbcapnpgnydmsxhkhhmamlnb"
    "yjtmpxyjmcthjbzyfcgtyhwphftgzzezsbzegpbmdskftycmhbllhgpzjxzjgzjyxzsbbqsczzlzccstpgxmjsftcczjzdjxcybzlfcjsyzfgszl"
    "ybcwzzbyzdzypswyjgxzbdsysxlgzbzfygczxbzhzftpbgzgejbstgkdmfhyzzjhzllzzgjqzlsfdjsscbzgpdlfzfzszyzyzsygcxsntxchczxt"
    "zzljfzgqsqyxzjqccccdjcdxzjyqjccgxztdlgscxzsyjjqtcclqdqztqchqqjztezzzpbkkdjfcjfztybqyqttynlmbdktjcpqzjdzfpjsbnjlg"
    "yjdxjdzqkzgqkxclpzjtcjdqbxdjjjstcjnxbxcmslyjcqmtjqwwcjjnjnlllhjcwqtbzqyczczpzzdzyddcyzdzccjgtjfzdprntctjdcqtqndt"
    "jnmlzbcllctdsxkjzqdpzlbznbtjdcxfczdbccjjltqjpldcgzdbbzjcqdcjwynllzlzccdwllxwzlxrsntqjccxkjlsgdfqtddglrlajjtklymk"
    "qlldzytdyycygjwyxdxfrskstcdenqmrkqzhhqkdldazfkypbggpzrebzzykyzspegjjghkqzzzslysywyzwfqznlzzlzhwcgkypqgnpgblplrrj"
    "yxcccgyhsfzfwbzywtgzxyljczwhxzjzblfflgskhyjzeyjhlpllllcygxdrzelrhgklzzyhzlyqszzjzqljzflnbhgwlczcfjwspyxnlzlxgccp"
    "zbllcxbbbbxbbcbbcrnncccyrbbsyldcgqyyqxygmqzwtzydyjhyfwdehzdjywlccntzyjjcdedpzdztstqjhdymbjnyjzlxtsstphndjxxbyxqt"
    "zqddtjtdyztgwscszqflshlglbcjbhdlyzjyckwtydylbnydsdsycctyszyyebgexhqddwnygyclxtdcystqmygzasccszzddlcclzrqxyyeljsb"
    "ymxshztembbllyyllytdqyshymrqxkfkbfxnxsbychxbwjyhtqbpbsbwdzylkgzskyghqzjhhxjxgnljkzlyycdxlfwfghljgjybxblybxqpqgzt"
    "zplncybxdjyqydymrbesjyyhkxxstmxrczzywxyhybmcflyzhqyzmqxdbxbzwzmslpdmyckfmzklzcyjycclhxfzlydqzpzygyjyzmzxdzfyfytt"
    "qtchgspczmlccytzxjcytjmkslpzhysnwllytpzctzzcktxdhxxtqcypksmqccyyazhtjpcylzlyjbjxtfnyljyynrxcylmmnxjsmybcsysslzyl"
    "xjjqyldzdpqbfzzblfndsqkczfhhhgqmrdsxycstxnqqjpyjbfcxdyqfpnxejdgyqbsrcnfyyqpghyjdyzxgrhtkyleqdzntsmgklbsgbpyszbyt"
    "jzsszjcssxzbhbscsbzczptqfzlqflypybbjgszmxxdjmthyskkbjtxhjcelbsmjyjzcxtmljyxrzzqscxxqptzxmkyxxxjcljprmyygadyskqls"
    "adhrskqxzxztcghztlmlwxybwsycdbhjhcfcwzsxhytkzlxqshlyczjxtmplprcgltbzztlzjcyjgdtclglpllqpjmzpapxyzlkktkdnczzbnzct"
    "dqqzjyjgmctxltgcszlmlhbglkfwnwzhdxphlfmkydlgxdtwzfrjejctzhydxykshwfzcqshktmqqhtchymjdjskhxdjzbzzxympajqmsdbxlskl"
    "yynwrtsqlscbpdbsgzwyhtlkssswhzzlyytnxjgmjszsxfwnlsoztxgxlsammlbwldszylakqcqctmycfjbslxclzjclxxksbzqclhjphqplsxsc"
    "kslnhpsfqqytxjjzlqldxzjjzdyydjnzptfcdskjfsljhylzqjzlbthydgdjfdbyazxdzhzjnhhqbyknxjjqczmlljzkspldsclbblxklelxjlbj"
    "ycxjxgcnlcqplzlznjtzljgyzdzpltqcssfdmnycxgbtjdcznbgbqyqjwgkfhtnbyqzqgbkpbbyzmtjdytblsqmbsxtbnpdxklemyycjynzdtldy"
    "kzzxddxhqshdgmzsjycctayrzlpwltlkxslzcggexclfxlkjrtlqjaqzncmbqdkkcxglczjzxjhptdjjmzqykqsecqzdshhadmlzfmmzbgntjnnl"
    "gbyjbrbtmlbyjdzxlcjlpldlpcqdhlhzlycblcxzcjadqlmzmmsshmybhbskkbhrsxxjmxsdznzpxlbbragggfchgmsklltsjyycqlcskywyehyw"
    "hbhqywbawykqldqftntkhqcgdqktgpkxhcpdhtwtmssyhbwcrwxhjmkmzngwtmlkfghkjyldyycxwhyeclqhkqhtdqhhffldxqwgzyydesbpkyrz"
    "pjfyyzjceqdzzdlattbbfjllcxdlmjsdxegygsjqxcfbxsszpdyzcxdnyxpfzydlyjccpltxlsxyzyrxcyysdylwwndsahjsygyhgywkaxtjzdax"
    "ysrltdjssaxfnejdxyzhlxlllzhzsjnyqyqqxyjghzgjcyjchzlycdshwsgczyjxcllnxzjjyyxnfsmwfpylcyllabwddhwdxjmcxztzpmlqzhsf"
    "hzynztlldywlslxhymmylmbwwkyxyadtxylldjpybpwfxjmmmllhafdllaflbhhhbqqjtzjcqjjdjtffkmmmbythygdcqrddwrqjxnbysnmzdbyy"
    "tbjhpybygtjxaahgqdqtmystqxkbtsbkjlxrbeqqhqmjjbdjwtgtbxpgbktlgqxjjjcdhxqdwjlwrfmqgwqhckryswgbtgygbwsdwdwrfhwytjjx"
    "xxjyzyslphyypayxhydqkxshxyxeskqhywbdddpplcjlhqeewxksyyhdyplfjthkjltcyyhhjttpltzzcdlthqkcxqysteeywkyzyxxyysddjkll"
    "pwmcyhqgxyhcrmbxpllnqydqhxsxxwgdqbshyllpjjjthyjkyphthyyktyezyenmdshlcrpqfbgfxzbsbtlgxsjbswyysksflxlpplbbblbsfxfy"
    "zbsjssylpbbffffsscjdstzsxtryjcyffsytyzbjtbctsbsdhrtjjbytcxyjeylxcbnebjdsysyhgsjzbxbytfzwgenyhhthjhatfwgcstbgxkls"
    "tywmtmbyxjskzscdyjrcytwxzfhmymcxlznsdjtttxrycfyjsbsdyerxhljxbbdeynjghxgckgscymblxjmsznskgxfbnbbthfjaafxyxfpxmyfh"
    "dtzcxzzpxrsywzdlybbjtyqwqjpzypzjznjpzjlztfysbttslmptzrtdxqsjehbzylzdhljsqmlhtxtjecxalzzspktlzkqqyfsygywpcpqfhqhy"
    "tqxzkrsgtgsqczlptxcdyyzssqzslxlzmacbcqbzyxhbsxlzdltcdjtylzjyytpzylltxjsjxhlbmytxcqrblzssfjzztnjydxmyjhlhpblcyxqj"
    "qqkzzscpzkswalqsblcczjsxgwwwygyatjbbctdkhqhkgtgpbkqyslbxbbckbmllxdzstbklggqkqlsbkkdfxrmdkbftpzfrtbbmferqgxkjpzss"
    "tlbzdpszqzsjthljqlzbpmsmmsxlqqnhknblrddnhxdhddjcyygyfqgzlgsygmjqgkhbpmxyxlytqwlwgcpbmjxcyzydrjbhtdjxeeshtmjsbypl"
    "whlzffnypmhxqhpltbqpfbcwjdbygpnxtbfzjgsddtjshxeawzzyllttybwjkgxghlfkxdjtmszsqynzggswqsphtlsskmclzxyszqzxncjdqgzd"
    "lfnykljcjllzlmzznhydsshthxzlzzbbhqzwwycrdhlyqqjbeyfsgxthsrxwqhwfslmssgzttyeyqqwrslalhmjtqjsmxqbjjzjxzyzkxbyqxbjx"
    "shzssfglxmxzxfghkzszggylclsarjxhslllmzxelglxydjytlfbhbpnlyzfbbhptgjkwetzhkjjxzxxglljlstgshjjyqlqzfkcgnndjsszfdbc"
    "twwseqfhqjbsaqtgypjlbxbmmywxgslzhglzgnyfljbyfdjfrgsfmbyzhqfbwjsyfyjjphzbyyzffwodgrlmftmlbzgycqxcdjygzyyyytytydwe"
    "gazyhxjlzythlrmgrjxzclhneljjthtbwjybjjbxjjtjteekhwsljplpsfazpqqbdlqjjtyyqlyzkdksqjyyjzldqcgjjyzjsycmraqthtejmfct"
    "yhypkmhycwjdcfhyyxwshctxrljgjshccyyyjltkttytmxgtcjtzayyoczlylbszywjytsjyhbyshfjlygjxxtmzyyltxxypslxyjzyzyypnhmym"
    "dyylblhlsyygqllnjjymsoycbzgdlyxylcqyxtszegxhzglhwbljgeyxtwqmakbpqcgyshhegqcmwyywljyjhyyzlljjylhzyhmgsljljxcjjycl"
    "ycjpcpzjzjmmylcjlnqljjjlxxjmlszljqlycmmhcfmmfpqqmfxlqmcffqmmmmhmznfhhjgtthhkhslnchhyqdxtmmqdcydyxyqmyqylddcyyyda"
    "zdcymzydlzfffmmycqcwzzmabtbyctdmndzggdftypcgqyttssffwbdtzqssystwjjhjytsxxylbyqhwwhxezxwznnqzjzjjqjccchyyxbzxccyj"
    "tllcqxknjycyycynzzqyyoewyczdcjycchyjlbtzkycqwlpgpyllgkdldlgkgqbgychjxy";

}
