namespace Orvane.Game;

/// <summary>Hero skill that the player uses in a fight. It has a range and a cooldown.</summary>
public class KQ_ActiveSkill : KQ_CharSkillBase
{
    public override float GetReviseMIN() => a_vCharSkillData?.a_fReviseMIN ?? 0;

    public override float GetReviseMAX() => a_vCharSkillData?.a_fReviseMAX ?? 0;

    public override float GetRangeMIN() => a_vCharSkillData?.a_fRangeMIN ?? 0;

    public override float GetRangeMAX() => a_vCharSkillData?.a_fRangeMAX ?? 0;

    public override int GetRate() => a_vCharSkillData?.a_iRate ?? 0;

    /// <summary>
    /// Returns the seconds of cooldown after a use by this unit. Buffs shorten it, and a passive skill shortens that of
    /// ancient skills.
    /// </summary>
    public override float GetReuseTime(KQ_UnitBase? vUnit)
    {
        var fSeconds = a_vCharSkillData?.a_fReuseTime ?? 0;
        if (a_bAncient)
        {
            // Only heroes use ancient skills, so other units need no cooldown.
            var vHero = vUnit.OrNull()?.a_vCharacterDB;
            fSeconds = vHero != null ? ShortenAncient(fSeconds, vHero) : 0;
        }

        // This bonus belongs to no stat, so the second argument is not used.
        var fPercentOff = vUnit.OrNull()?.GetBuffOptionRate(KQ_BuffOptionType.cool_time, eStatType: 0) ?? 0;

        // Buffs take off whole seconds only.
        var iSecondsOff = (int)(fSeconds * fPercentOff / 100);
        return fSeconds - iSecondsOff;
    }
}
