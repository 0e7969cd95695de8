namespace Orvane.Game;

/// <summary>The player's own membership; a guild number below 1 means no guild.</summary>
public sealed class KQ_GuildPersonalInfomation
{
    public const string m_strGuildNOKEY = "GuildNo";
    public const string m_strMyGradeKEY = "My Grade";
    public const string m_strDeletedSecondKEY = "My DeletedSecond";
    public const string m_strPlunderPointKEY = "MyPlunderPoint";
    public const string m_strWeeklyRankKEY = "WeeklyRank";
    public const string m_strBattlePointKEY = "BattlePoint";

    /// <summary>For so many seconds who has left a guild can join no other.</summary>
    public const int m_iWaitAfterLeaving = 86400;

    private int m_iDeletedSecond;
    private double m_dRead;

    public KQ_GuildMemberPositionType a_ePosition { get; set; }

    public int a_iGuildNo { get; private set; }

    /// <summary>Seconds since the player last left a guild; 0 once he may join another.</summary>
    public int a_iDeletedSecond =>
        m_iDeletedSecond > 0
        && m_iDeletedSecond + (int)(Account.a_dServerSeconds - m_dRead) is < m_iWaitAfterLeaving and var iNow
            ? iNow
            : 0;

    public int a_iPlunderPoint { get; set; }

    public int a_iLastWeekRanking { get; private set; }

    /// <summary>What last week's rank adds to the experience of growing items, in percent.</summary>
    public float a_fBounsReinforceValue => KQ_GuildChartDataMgr.GetBounsReinforceValue(a_iLastWeekRanking);

    public int a_iBattlePoint { get; private set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_ePosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, m_strMyGradeKEY);
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, m_strGuildNOKEY);
        (m_iDeletedSecond, m_dRead) = (KQ_JSONCtrl.GetINT(vDATA, m_strDeletedSecondKEY), Account.a_dServerSeconds);
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderPointKEY);
        a_iLastWeekRanking = KQ_JSONCtrl.GetINT(vDATA, m_strWeeklyRankKEY);
        a_iBattlePoint = KQ_JSONCtrl.GetINT(vDATA, m_strBattlePointKEY);
    }
}
