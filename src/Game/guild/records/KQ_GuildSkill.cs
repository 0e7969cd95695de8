namespace Orvane.Game;

/// <summary>One skill of one guild.</summary>
public sealed class KQ_GuildSkill
{
    public KQ_GuildSkillKind a_eSkillKind { get; private set; }

    public byte a_btLevel { get; set; }

    public int a_iGuildNo { get; private set; }

    public KQ_GuildSkillData? Row => KQ_GuildChartDataMgr.m_dicGuildSkillDATA.GetValueOrDefault(a_eSkillKind);

    /// <summary>An automatic skill's level is the grade of its guild.</summary>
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
