namespace Orvane.Game;

/// <summary>
/// Details of a guild that every player may see. Both the player's own guild and guilds in lists have them.
/// </summary>
public interface IGuildFacts
{
    string a_strGuildName { get; }

    int a_iSymbolID { get; }

    int a_iHonor { get; }

    int a_iGuildRecruitRegion { get; }

    KQ_GuildRecruitType a_eGuildRecruitType { get; }

    byte a_btGuildRecruitLevel { get; }

    string a_strDescription { get; }
}

/// <summary>A record that is read from one table row in a reply of the service.</summary>
public interface IGuildRow
{
    void FromJSON(JsonNode vDATA);
}

/// <summary>Details of a guild that all lists contain.</summary>
public class KQ_GuildListBase : IGuildRow
{
    /// <summary>Symbol ID of a player who has no guild.</summary>
    public const int NoSymbol = -1;

    public int a_iGuildNo { get; set; }
    public int a_iSymbolID { get; set; } = NoSymbol;
    public int a_iGuildHonor { get; set; }
    public string a_strGuildName { get; set; } = "";

    public virtual void FromJSON(JsonNode vDATA)
    {
        a_iGuildNo = KQ_JSONCtrl.GetINT(vDATA, "Guild No");
        a_iSymbolID = KQ_JSONCtrl.GetINT(vDATA, "Symbol");
        a_iGuildHonor = KQ_JSONCtrl.GetINT(vDATA, "Honor");
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "Name", "");
    }
}

/// <summary>
/// A guild on the search tab or in the list of the player's own requests. It was recommended or found by its name, has
/// invited the player, or was asked by them.
/// </summary>
public sealed class KQ_GuildListDATA : KQ_GuildListBase, IGuildFacts
{
    public KQ_GuildType a_eGuildType { get; private set; }
    public int a_iGuildRecruitRegion { get; private set; }
    public KQ_GuildRecruitType a_eGuildRecruitType { get; private set; }
    public byte a_btGuildRecruitLevel { get; private set; }
    public string a_strDescription
    {
        get => Localization.Get(field);
        private set;
    } = "";
    public DateTime a_dtUpdate { get; private set; }
    public DateTime a_dtCreate { get; private set; }
    public int a_iTeam { get; private set; }
    public int a_iMemberCount { get; private set; }
    public KQ_GuildListItemType m_eGuildListItemType { get; set; }

    int IGuildFacts.a_iHonor => a_iGuildHonor;

    /// <summary>Reads a row of a list of guilds.</summary>
    public override void FromJSON(JsonNode vDATA)
    {
        base.FromJSON(vDATA);
        a_eGuildType = (KQ_GuildType)KQ_JSONCtrl.GetBYTE(vDATA, "Type");
        a_iGuildRecruitRegion = KQ_JSONCtrl.GetINT(vDATA, "Region");
        a_eGuildRecruitType = (KQ_GuildRecruitType)KQ_JSONCtrl.GetBYTE(vDATA, "Recruit Type");
        a_btGuildRecruitLevel = KQ_JSONCtrl.GetBYTE(vDATA, "Recruit Level");
        a_strDescription = KQ_JSONCtrl.Get(vDATA, "Description", "");

        // The game shows neither date. A missing one is read as the latest possible date.
        a_dtUpdate = KQ_JSONCtrl.GetDateTime(vDATA, "Update Time", bDefaultMax: true);
        a_dtCreate = KQ_JSONCtrl.GetDateTime(vDATA, "Create Time", bDefaultMax: true);

        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, "Team");
        a_iMemberCount = KQ_JSONCtrl.GetINT(vDATA, "Member Count");
    }
}

/// <summary>A guild in the ranking by honour.</summary>
public sealed class KQ_GuildRankingDATA : KQ_GuildListBase
{
    public const string m_strRankIDKEY = "Rank";
    public const string m_strGuildRecruitTypeKEY = "Recruit Type";
    public const string m_strGuildRecruitLevelKEY = "Recruit Level";
    public const string m_strMemberCountKEY = "Member Count";
    public const string m_strTeamKEY = "Team";
    public const string m_strDemoteKEY = "Demote";

    public const int PageLength = KQ_Constant.m_iRankPageLength;

    public int a_iRank { get; set; }
    public byte a_btRecruitType { get; set; }
    public int a_iRecruitLevel { get; set; }
    public int a_iMemberCount { get; set; }
    public int a_iTeam { get; set; }
    public byte a_btDemote { get; set; }

    public override void FromJSON(JsonNode vDATA)
    {
        base.FromJSON(vDATA);
        a_iRank = KQ_JSONCtrl.GetINT(vDATA, m_strRankIDKEY);
        a_btRecruitType = KQ_JSONCtrl.GetBYTE(vDATA, m_strGuildRecruitTypeKEY);
        a_iRecruitLevel = KQ_JSONCtrl.GetINT(vDATA, m_strGuildRecruitLevelKEY);
        a_iMemberCount = KQ_JSONCtrl.GetINT(vDATA, m_strMemberCountKEY);
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, m_strTeamKEY);
        a_btDemote = KQ_JSONCtrl.GetBYTE(vDATA, m_strDemoteKEY);
    }
}

/// <summary>A post on the guild's board.</summary>
public sealed class KQ_GuildNotice : IGuildRow
{
    public const string m_strSeqNoKEY = "SeqNo";
    public const string m_strAccNoKEY = "AccountNo";
    public const string m_strWriterNameKEY = "NickName";
    public const string m_strNoticeTypeKEY = "Type";
    public const string m_strTitleKEY = "Title";
    public const string m_strNoticeKEY = "Text";
    public const string m_strWriteTimeKEY = "Second";

    public const int MaxTitleLength = 30;
    public const int MaxBodyLength = 300;

    /// <summary>Number of posts on a full page.</summary>
    public const int PageLength = 7;

    /// <summary>
    /// Asks for the newest page. Pages are requested by a post number: a page contains the posts with lower numbers.
    /// </summary>
    public const int NewestPage = int.MaxValue;

    public string a_strWriterName { get; set; } = "";
    public long a_lAccNo { get; set; }
    public int a_iSeqNo { get; set; }
    public string a_strBody
    {
        get => Localization.Get(field);
        set;
    } = "";
    public string a_strTitle
    {
        get => Localization.Get(field);
        set;
    } = "";

    /// <summary>Age of the post in seconds.</summary>
    public int a_iWriteSecond { get; set; }

    public KQ_GuildNoticeType a_eType { get; set; } = KQ_GuildNoticeType.Normal;

    public void FromJSON(JsonNode vDATA)
    {
        a_strWriterName = KQ_JSONCtrl.Get(vDATA, m_strWriterNameKEY, "");
        a_lAccNo = KQ_JSONCtrl.GetLONG(vDATA, m_strAccNoKEY);
        a_iSeqNo = KQ_JSONCtrl.GetINT(vDATA, m_strSeqNoKEY);
        a_strBody = KQ_JSONCtrl.Get(vDATA, m_strNoticeKEY, "").Replace("\\n", "\n");
        a_strTitle = KQ_JSONCtrl.Get(vDATA, m_strTitleKEY, "").Replace("\\n", "\n");
        a_iWriteSecond = KQ_JSONCtrl.GetINT(vDATA, m_strWriteTimeKEY);
        a_eType = (KQ_GuildNoticeType)KQ_JSONCtrl.GetBYTE(vDATA, m_strNoticeTypeKEY);
    }
}
