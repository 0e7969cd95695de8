namespace Orvane.Game;

public static class ArenaMatching
{
    public const int StageID = 10010100;
    public const byte OdinFee = 0, KeyFee = 1;
}
