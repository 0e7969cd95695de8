namespace Orvane.Scenarios;

/// <summary>Items of the shop's catalogue that tests use.</summary>
internal static class ShopItems
{
    // Tab "gear". Each draw appears as a card.
    public const int FreeDraw = 1001;
    public const int TenDraws = 1006;

    // Tab "stones". The player chooses the kind of halcon or tribute.
    public const int Halcons = 2010;
    public const int CostumeStones = 2030;
    public const int SmithyTicket = 2031;
    public const int AncientTicket = 2040;
    public const int Tributes = 2050;

    // Tab "adventure".
    public const int AdventurePoints = 3001;

    // Tab "boosts".
    public const int GoldBoost = 5001;

    // Tab "packages", in the order of the pages.
    public const int RecruitsChest = 6010;
    public const int SmithsBundle = 6020;
    public const int FifteenDaySupply = 6030;
    public const int PlusClub = 6040;
    public const int ChallengePackage = 6050;

    // Tab "odin".
    public const int DailyGift = 7001;
    public const int OdinForGold = 7002;
    public const int OdinForFame = 7003;
}
