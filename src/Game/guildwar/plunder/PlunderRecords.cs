namespace Orvane.Game;

/// <summary>Whether a plunder ranking is final or still changing.</summary>
public enum KQ_InWarType
{
    plunder_result,
    plunder_realtime,
}

/// <summary>Base class of the guilds in all lists of the plunder.</summary>
public abstract class PlunderGuildRow : IGuildRow
{
    public int a_iGuildNo { get; set; }
    public string a_strGuildName { get; set; } = "";
    public int a_iSymbol { get; set; } = KQ_GuildListBase.NoSymbol;
    public int a_iPoint { get; set; }

    /// <summary>The guild's grade, which follows from its honour.</summary>
    public int a_iLevel { get; set; }

    /// <summary>Reads the guild from a row of a reply.</summary>
    public void FromJSON(JsonNode? vDATA)
    {
        if (vDATA == null)
            return;

        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "GuildNo");
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "GuildName", "");
        a_iSymbol = KQ_JSONCtrl.GetINT(vDATA, "GuildSymbol");
        a_iPoint = KQ_JSONCtrl.GetINT(vDATA, "Point");
        a_iLevel = KQ_GuildChartDataMgr.GetGrade(KQ_JSONCtrl.GetINT(vDATA, "Honor"));
        ReadOwn(vDATA);
    }

    /// <summary>Reads the columns that only this list has.</summary>
    protected abstract void ReadOwn(JsonNode vDATA);
}

/// <summary>A guild in the day's plunder ranking.</summary>
public sealed class KQ_GuildPlunderDailyRankData : PlunderGuildRow
{
    public KQ_InWarType a_eInWar { get; private set; }
    public int a_iLeagueRank { get; set; }
    public int a_iTotalRank { get; set; }
    public int a_iTeam { get; set; }

    /// <summary>How often the guild's core has been destroyed.</summary>
    public int a_iDefence { get; private set; }

    /// <summary>How many cores the guild has destroyed.</summary>
    public int a_iAttack { get; private set; }

    /// <summary>How close the guild is to its relegation from the master league, in marks from 0 to 3.</summary>
    public byte a_btDemote { get; set; }

    protected override void ReadOwn(JsonNode vDATA)
    {
        a_eInWar = (KQ_InWarType)KQ_JSONCtrl.GetBYTE(vDATA, "InWar");
        a_iLeagueRank = KQ_JSONCtrl.GetINT(vDATA, "LeagueRank");
        a_iTotalRank = KQ_JSONCtrl.GetINT(vDATA, "TotalRank");
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, "Team");
        a_iDefence = KQ_JSONCtrl.GetINT(vDATA, "Defence");
        a_iAttack = KQ_JSONCtrl.GetINT(vDATA, "Attack");
        a_btDemote = KQ_JSONCtrl.GetBYTE(vDATA, "Demote");
    }
}

/// <summary>A guild in the ranking of its bronze team.</summary>
public sealed class KQ_GuildPlunderDailyTeamInfoData : PlunderGuildRow
{
    public int a_iTeamRank { get; private set; }

    protected override void ReadOwn(JsonNode vDATA) => a_iTeamRank = KQ_JSONCtrl.GetINT(vDATA, "TeamRank");
}

/// <summary>A guild that has attacked another one.</summary>
public sealed class KQ_GuildPlunderBattleInfoData : PlunderGuildRow
{
    /// <summary>Number of the attacked guild.</summary>
    public int a_iDefGuildNo { get; private set; }

    protected override void ReadOwn(JsonNode vDATA) => a_iDefGuildNo = KQ_JSONCtrl.GetINT(vDATA, "DefGuildNo");
}

/// <summary>A guild in the plunder ranking of both leagues together.</summary>
public sealed class KQ_GuildPlunderRankData : PlunderGuildRow
{
    public int a_iRanking { get; private set; }
    public KQ_InWarType a_eInWar { get; private set; }
    public byte a_btDemote { get; private set; }

    public int a_iGuildSymbol => a_iSymbol;

    public int a_iPlunderPoint => a_iPoint;

    public int a_iGuildLevel => a_iLevel;

    protected override void ReadOwn(JsonNode vDATA)
    {
        a_iRanking = KQ_JSONCtrl.GetINT(vDATA, "Rank");
        a_eInWar = (KQ_InWarType)KQ_JSONCtrl.GetBYTE(vDATA, "InWar");
        a_btDemote = KQ_JSONCtrl.GetBYTE(vDATA, "Demote");
    }
}
