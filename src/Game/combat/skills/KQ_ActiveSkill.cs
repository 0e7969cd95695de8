namespace Orvane.Game;

/// <summary>A player skill that is used in a fight: it has a range and a cooldown.</summary>
public class KQ_ActiveSkill : KQ_CharSkillBase
{
    public override float GetReviseMIN() => a_vCharSkillData?.a_fReviseMIN ?? 0;

    public override float GetReviseMAX() => a_vCharSkillData?.a_fReviseMAX ?? 0;

    public override float GetRangeMIN() => a_vCharSkillData?.a_fRangeMIN ?? 0;

    public override float GetRangeMAX() => a_vCharSkillData?.a_fRangeMAX ?? 0;

    public override int GetRate() => a_vCharSkillData?.a_iRate ?? 0;

    /// <summary>The cooldown for this user. Buffs take off whole seconds only.</summary>
    public override float GetReuseTime(KQ_UnitBase? vUnit)
    {
        float fTime = a_vCharSkillData?.a_fReuseTime ?? 0;
        if (a_bAncient)
            fTime = vUnit.OrNull()?.a_vCharacterDB is { } vCharacter ? ShortenAncient(fTime, vCharacter) : 0;
        float fCut = vUnit.OrNull()?.GetBuffOptionRate(KQ_BuffOptionType.cool_time, KQ_StatType.AP) ?? 0;
        return fTime - (int)(fTime * fCut / 100);
    }
}
