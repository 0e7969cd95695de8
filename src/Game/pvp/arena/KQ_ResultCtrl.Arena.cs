namespace Orvane.Game;

public partial class KQ_ResultCtrl
{
    public const int StreakPrice = 100;

    public static int StreakBonus(int iWinCount) => Math.Max(0, iWinCount - 1) * 5;
}
