namespace Orvane.Game;

// What the guild screen's rows show of the wars' records. No reply fills them until the wars have their calls.

/// <summary>A guild in the day's plunder standings.</summary>
public sealed class KQ_GuildPlunderDailyRankData
{
    public int m_iLeagueRank, m_iTotalRank, m_iTeam, m_iGuildNo, m_iSymbol, m_iPoint, m_iLevel;
    public string m_strGuildName = "";
    public byte m_btDemote;
}
