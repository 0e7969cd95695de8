namespace Orvane.Game;

/// <summary>A skill of a guild, with its level.</summary>
public sealed class KQ_GuildSkill
{
    public KQ_GuildSkillKind a_eSkillKind { get; private set; }

    public byte a_btLevel { get; set; }

    public int a_iGuildNo { get; private set; }

    /// <summary>Rules of the skill.</summary>
    public KQ_GuildSkillData? Row => KQ_GuildChartDataMgr.m_dicGuildSkillDATA.GetValueOrDefault(a_eSkillKind);

    /// <summary>
    /// Sets the level of an automatic skill, which is always the grade of the guild. Other skills keep their level.
    /// </summary>
    public void CalcSkillLevel(int iHonor)
    {
        if (Row?.a_eSkillType == KQ_GuildSkillType.Automatic)
            a_btLevel = (byte)KQ_GuildChartDataMgr.GetGrade(iHonor);
    }

    public void FromJSON(JsonNode vDATA)
    {
        a_eSkillKind = (KQ_GuildSkillKind)KQ_JSONCtrl.GetINT(vDATA, "SkillID");
        a_btLevel = KQ_JSONCtrl.GetBYTE(vDATA, "Level");
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "GuildID");
    }
}
