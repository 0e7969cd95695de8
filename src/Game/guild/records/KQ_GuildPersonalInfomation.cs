namespace Orvane.Game;

/// <summary>The player's own membership in a guild. Without a guild, <see cref="a_iGuildNo"/> is below 1.</summary>
public sealed class KQ_GuildPersonalInfomation
{
    public const string m_strGuildNOKEY = "GuildNo";
    public const string m_strMyGradeKEY = "My Grade";
    public const string m_strDeletedSecondKEY = "My DeletedSecond";
    public const string m_strPlunderPointKEY = "MyPlunderPoint";
    public const string m_strWeeklyRankKEY = "WeeklyRank";
    public const string m_strBattlePointKEY = "BattlePoint";

    /// <summary>Seconds that a player must wait before they can join another guild.</summary>
    public const int m_iWaitAfterLeaving = 86400;

    // Seconds between the player's leaving their last guild and the moment when this was loaded.
    private int m_iDeletedSecond;

    // Server time when this was loaded.
    private double m_dLoadedAt;

    public KQ_GuildMemberPositionType a_ePosition { get; set; }

    public int a_iGuildNo { get; private set; }

    /// <summary>Seconds since the player last left a guild. 0 if they can join another guild now.</summary>
    public int a_iDeletedSecond
    {
        get
        {
            if (m_iDeletedSecond <= 0)
                return 0;

            var iSeconds = m_iDeletedSecond + (int)(Account.a_dServerSeconds - m_dLoadedAt);
            return iSeconds < m_iWaitAfterLeaving ? iSeconds : 0;
        }
    }

    public int a_iPlunderPoint { get; set; }

    public int a_iLastWeekRanking { get; private set; }

    /// <summary>
    /// Extra experience, in percent, that the player's items get when they are levelled up. It depends on the player's
    /// rank among the members of their guild in last week's territory war.
    /// </summary>
    public float a_fBounsReinforceValue => KQ_GuildChartDataMgr.GetBounsReinforceValue(a_iLastWeekRanking);

    public int a_iBattlePoint { get; private set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_ePosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, m_strMyGradeKEY);
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, m_strGuildNOKEY);
        m_iDeletedSecond = KQ_JSONCtrl.GetINT(vDATA, m_strDeletedSecondKEY);
        m_dLoadedAt = Account.a_dServerSeconds;
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderPointKEY);
        a_iLastWeekRanking = KQ_JSONCtrl.GetINT(vDATA, m_strWeeklyRankKEY);
        a_iBattlePoint = KQ_JSONCtrl.GetINT(vDATA, m_strBattlePointKEY);
    }
}
