namespace Orvane.Game;

/// <summary>
/// Calculates the points for hits and kills in a free fight. All clients and the room server add them up by themselves
/// and must get the same result, so the order of the calculations and the use of float must not change.
/// </summary>
public static class FreeFightPoints
{
    private const float Percent = 0.01f;

    /// <summary>Returns the points for a hit.</summary>
    /// <param name="fAttackRate">Strength of the attack.</param>
    /// <param name="fBuffRate">Additional points from the attacker's buffs, in percent.</param>
    public static float OfHit(float fAttackRate, float fBuffRate) =>
        (1 + fBuffRate * Percent) * (KQ_FormulaData.GetMeleeDamagePonit() * fAttackRate);

    /// <summary>Returns the points for a kill. They rise with the killing streak, up to a maximum.</summary>
    /// <param name="iStreak">Number of kills without a death, including this one.</param>
    /// <param name="fBuffRate">Additional points from the attacker's buffs, in percent.</param>
    public static float OfKill(int iStreak, float fBuffRate)
    {
        int iKillsAboveLimit = Math.Max(0, iStreak - KQ_FormulaData.GetMeleeContinuityKillLimitLevel());
        var iBasic = KQ_FormulaData.GetMeleeBasicKillPoint();
        var fBase = iBasic + iBasic * (fBuffRate * Percent) + KQ_FormulaData.GetMeleeContinuityKillPoint() * iStreak;
        float fStreakBonus = MathF.Pow(iKillsAboveLimit, KQ_FormulaData.GetMeleeContinuityKillRate());
        return MathF.Min(KQ_FormulaData.GetMeleeMaxKillPoint(), fStreakBonus + fBase);
    }
}
