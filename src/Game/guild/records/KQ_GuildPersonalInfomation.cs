namespace Orvane.Game;

/// <summary>The player's own membership; a guild number below 1 means no guild.</summary>
public sealed class KQ_GuildPersonalInfomation
{
    public KQ_GuildMemberPositionType a_ePosition { get; set; }

    public int a_iGuildNo { get; private set; }

    /// <summary>Seconds since the player last left a guild.</summary>
    public int a_iDeletedSecond { get; private set; }

    public int a_iPlunderPoint { get; set; }

    public int a_iLastWeekRanking { get; private set; }

    /// <summary>What last week's rank adds to the experience of growing items, in percent.</summary>
    public float a_fBounsReinforceValue => KQ_GuildChartDataMgr.GetBounsReinforceValue(a_iLastWeekRanking);

    public int a_iBattlePoint { get; private set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_ePosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, "My Grade");
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "GuildNo");
        a_iDeletedSecond = KQ_JSONCtrl.GetINT(vDATA, "My DeletedSecond");
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, "MyPlunderPoint");
        a_iLastWeekRanking = KQ_JSONCtrl.GetINT(vDATA, "WeeklyRank");
        a_iBattlePoint = KQ_JSONCtrl.GetINT(vDATA, "BattlePoint");
    }
}
