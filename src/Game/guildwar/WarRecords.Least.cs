namespace Orvane.Game;

// What the guild screen's rows show of the wars' records. No reply fills them until the wars have their calls.

/// <summary>A guild's line in the ranking of a territory.</summary>
public sealed class KQ_GuildTerritoryRankingDATA : KQ_GuildListBase
{
    public int a_iRank { get; set; }
    public int a_iTerriPoint { get; set; }
}

/// <summary>A guild in the day's plunder standings.</summary>
public sealed class KQ_GuildPlunderDailyRankData
{
    public int m_iLeagueRank, m_iTotalRank, m_iTeam, m_iGuildNo, m_iSymbol, m_iPoint, m_iLevel;
    public string m_strGuildName = "";
    public byte m_btDemote;
}

/// <summary>A member's line in his guild's ranking of the territory war.</summary>
public sealed class KQ_GuildTerriRankMemberData : IGuildHeroOwner
{
    public int a_iRanking { get; set; }
    public long a_lAccNo { get; set; }
    public string a_strNickName { get; set; } = "";
    public byte a_btGameDB { get; set; }
    public int a_iTerriPoint { get; set; }
    public int a_iLoginTime { get; set; }
    public int a_iHonor { get; set; }
    public KQ_GuildMemberPositionType a_eMemberPosition { get; set; }
    public KQ_GuildCharInfo? a_vCharInfo { get; set; }

    public long a_lExp => a_vCharInfo?.a_lExp ?? 0;

    public KQ_ClassType a_eClassType => a_vCharInfo?.a_eClassType ?? KQ_ClassType.none;

    long IGuildHeroOwner.AccountNo => a_lAccNo;
}
