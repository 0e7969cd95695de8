namespace Orvane.Game;

/// <summary>
/// What a hit and a kill are worth. Every client and the room add these up, in single precision, and must agree.
/// </summary>
public static class FreeFightPoints
{
    private const float PerCent = 0.01f;

    /// <param name="fBuffRate">The attacker's bonus on points, in per cent.</param>
    public static float OfHit(float fAttackRate, float fBuffRate) =>
        (1 + fBuffRate * PerCent) * (KQ_FormulaData.GetMeleeDamagePonit() * fAttackRate);

    /// <param name="iStreak">With this kill.</param>
    public static float OfKill(int iStreak, float fBuffRate)
    {
        var iBeyond = Math.Max(0, iStreak - KQ_FormulaData.GetMeleeContinuityKillLimitLevel());
        var iBasic = KQ_FormulaData.GetMeleeBasicKillPoint();
        var fBase = iBasic + iBasic * (fBuffRate * PerCent) + KQ_FormulaData.GetMeleeContinuityKillPoint() * iStreak;
        return MathF.Min(
            KQ_FormulaData.GetMeleeMaxKillPoint(),
            MathF.Pow(iBeyond, KQ_FormulaData.GetMeleeContinuityKillRate()) + fBase
        );
    }
}
