namespace Orvane.Game;

/// <summary>Whether standings are the outcome of an evening, or still changing.</summary>
public enum KQ_InWarType
{
    plunder_result,
    plunder_realtime,
}

/// <summary>What every list of the plunder says of a guild.</summary>
public abstract class PlunderGuildRow : IGuildRow
{
    public int a_iGuildNo { get; set; }
    public string a_strGuildName { get; set; } = "";
    public int a_iSymbol { get; set; } = -1;
    public int a_iPoint { get; set; }

    /// <summary>The grade that its honour reaches.</summary>
    public int a_iLevel { get; set; }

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

    protected abstract void ReadOwn(JsonNode vDATA);
}

/// <summary>A guild in the day's standings.</summary>
public sealed class KQ_GuildPlunderDailyRankData : PlunderGuildRow
{
    public KQ_InWarType a_eInWar { get; private set; }
    public int a_iLeagueRank { get; set; }
    public int a_iTotalRank { get; set; }
    public int a_iTeam { get; set; }

    /// <summary>How often its core has fallen.</summary>
    public int a_iDefence { get; private set; }

    /// <summary>How many cores it has destroyed.</summary>
    public int a_iAttack { get; private set; }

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

/// <summary>A guild of one bronze team.</summary>
public sealed class KQ_GuildPlunderDailyTeamInfoData : PlunderGuildRow
{
    public int a_iTeamRank { get; private set; }

    protected override void ReadOwn(JsonNode vDATA) => a_iTeamRank = KQ_JSONCtrl.GetINT(vDATA, "TeamRank");
}

/// <summary>A guild that has attacked another.</summary>
public sealed class KQ_GuildPlunderBattleInfoData : PlunderGuildRow
{
    public int a_iDefGuildNo { get; private set; }

    protected override void ReadOwn(JsonNode vDATA) => a_iDefGuildNo = KQ_JSONCtrl.GetINT(vDATA, "DefGuildNo");
}

/// <summary>A guild in the ranking over both leagues.</summary>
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
