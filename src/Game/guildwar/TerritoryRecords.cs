namespace Orvane.Game;

/// <summary>The guild that holds a territory.</summary>
public sealed class KQ_GuildTerritoryOccupyDATA : IGuildRow
{
    public byte a_btTerritoryID { get; set; }
    public int a_iGuildNo { get; set; }
    public string a_strGuildName { get; set; } = "";
    public int a_iSymbol { get; set; }
    public int a_iTerriPoint { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_btTerritoryID = KQ_JSONCtrl.GetBYTE(vDATA, "Territory");
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "GuildNo");
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "GuildName", "");
        a_iSymbol = KQ_JSONCtrl.GetINT(vDATA, "GuildSymbol");
        a_iTerriPoint = KQ_JSONCtrl.GetINT(vDATA, "Point");
    }
}

/// <summary>A guild in the ranking of a territory.</summary>
public sealed class KQ_GuildTerritoryRankingDATA : KQ_GuildListBase
{
    public const int PageLength = KQ_Constant.m_iRankPageLength;

    /// <summary>Page number that requests the guilds around the player's own guild.</summary>
    public const int Neighbours = -1;

    public int a_iRank { get; set; }
    public int a_iTerriPoint { get; set; }

    public override void FromJSON(JsonNode vDATA)
    {
        base.FromJSON(vDATA);
        a_iRank = KQ_JSONCtrl.GetINT(vDATA, "Rank");
        a_iTerriPoint = KQ_JSONCtrl.GetINT(vDATA, "Point");
    }
}

/// <summary>A guild member in the guild's ranking of the territory war.</summary>
public sealed class KQ_GuildTerriRankMemberData : IGuildRow, IGuildHeroOwner
{
    /// <summary>Territory number that requests this week's ranking of all territories together.</summary>
    public const byte ThisWeek = 0;

    /// <summary>Territory number that requests last week's ranking of all territories together.</summary>
    public const byte LastWeek = 255;

    public int a_iRanking { get; set; }
    public long a_lAccNo { get; set; }
    public string a_strNickName { get; set; } = "";
    public byte a_btGameDB { get; set; }
    public int a_iTerriPoint { get; set; }

    /// <summary>Seconds since the member was last online, or 0 if they are online.</summary>
    public int a_iLoginTime { get; set; }

    public int a_iHonor { get; set; }

    /// <summary>Number of territory battles that the member has fought.</summary>
    public int a_iTerritoryCount { get; set; }

    /// <summary>Number of plunders that the member has fought.</summary>
    public int a_iPlunderCount { get; set; }
    public KQ_GuildMemberPositionType a_eMemberPosition { get; set; }
    public KQ_GuildCharInfo? a_vCharInfo { get; set; }

    public string a_strGameDB => FieldText.Format(a_btGameDB);

    public long a_lExp => a_vCharInfo?.a_lExp ?? 0;

    public KQ_ClassType a_eClassType => a_vCharInfo?.a_eClassType ?? KQ_ClassType.none;

    long IGuildHeroOwner.AccountNo => a_lAccNo;

    public void FromJSON(JsonNode vDATA)
    {
        a_iRanking = KQ_JSONCtrl.GetINT(vDATA, "Rank");
        a_lAccNo = KQ_JSONCtrl.GetLONG(vDATA, "AccNo");
        a_strNickName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        a_btGameDB = KQ_JSONCtrl.GetBYTE(vDATA, "Game DB");
        a_iTerriPoint = KQ_JSONCtrl.GetINT(vDATA, "Point");
        a_iLoginTime = KQ_JSONCtrl.GetINT(vDATA, "Login Date");
        a_iHonor = KQ_JSONCtrl.GetINT(vDATA, "Honor");
        a_eMemberPosition = (KQ_GuildMemberPositionType)KQ_JSONCtrl.GetBYTE(vDATA, "Grade");
        a_iTerritoryCount = KQ_JSONCtrl.GetINT(vDATA, "TerriCnt");
        a_iPlunderCount = KQ_JSONCtrl.GetINT(vDATA, "PlunCnt");
    }
}

/// <summary>Result of a plunder between the player's guild and another guild.</summary>
public sealed class KQ_GuildTerriPlunderResultData : IGuildRow
{
    public int a_iGuildNo { get; private set; }
    public string a_strGuildName { get; private set; } = "";
    public int a_iSymbolID { get; private set; }
    public byte a_btResult { get; private set; }
    public int a_iPoint { get; private set; }

    /// <summary>0 if the player's guild was the attacker, 1 if it was attacked.</summary>
    public byte m_btType { get; set; }

    public void FromJSON(JsonNode vDATA)
    {
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "GuildNo");
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "GuildName", "");
        a_iSymbolID = KQ_JSONCtrl.GetINT(vDATA, "GuildSymbol");
        a_btResult = KQ_JSONCtrl.GetBYTE(vDATA, "Result");
        a_iPoint = KQ_JSONCtrl.GetINT(vDATA, "Point");
    }
}
