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

/// <summary>A guild's line in the ranking of a territory.</summary>
public sealed class KQ_GuildTerritoryRankingDATA : KQ_GuildListBase
{
    public const int PageLength = KQ_Constant.m_iRankPageLength;

    /// <summary>Asks for the guilds around the own one in place of a page.</summary>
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

/// <summary>A member's line in his guild's ranking of the territory war.</summary>
public sealed class KQ_GuildTerriRankMemberData : IGuildRow, IGuildHeroOwner
{
    /// <summary>In place of a territory, these two ask for all of them.</summary>
    public const byte ThisWeek = 0,
        LastWeek = 255;

    public int a_iRanking { get; set; }
    public long a_lAccNo { get; set; }
    public string a_strNickName { get; set; } = "";
    public byte a_btGameDB { get; set; }
    public int a_iTerriPoint { get; set; }

    /// <summary>Seconds since he was last seen; 0 while he is online.</summary>
    public int a_iLoginTime { get; set; }

    public int a_iHonor { get; set; }
    public int a_iTerritoryCount { get; set; }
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

/// <summary>A guild's line in the result of a plunder.</summary>
public sealed class KQ_GuildTerriPlunderResultData : IGuildRow
{
    public int a_iGuildNo { get; private set; }
    public string a_strGuildName { get; private set; } = "";
    public int a_iSymbolID { get; private set; }
    public byte a_btResult { get; private set; }
    public int a_iPoint { get; private set; }

    /// <summary>Which of the reply's two tables it came in.</summary>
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
