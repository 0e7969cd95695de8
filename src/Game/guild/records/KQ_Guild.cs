namespace Orvane.Game;

/// <summary>The player's own guild.</summary>
public sealed class KQ_Guild : IGuildFacts
{
    /// <summary>Lower team values are teams of the bronze league; all others mean the master league.</summary>
    public const int m_iBronzeLeagueTeamCount = 100;

    public const int m_iTargetTerritoryCount = 2;

    public const string m_strNameKEY = "Name";
    public const string m_strTypeKEY = "Type";
    public const string m_strHONORKEY = "Honor";
    public const string m_strSPKEY = "SkillPoint";
    public const string m_strSymbolKEY = "Symbol";
    public const string m_strRecruitRegionKEY = "Region";
    public const string m_strRecruitTypeKEY = "Recruit Type";
    public const string m_strRecruitLevelKEY = "Recruit Level";
    public const string m_strDescriptionKEY = "Description";
    public const string m_strUpdateTimeKEY = "Update Time";
    public const string m_strCreateTimeKEY = "Create Time";
    public const string m_strTargetTerriKEY = "Terri";
    public const string m_strPlunderPointKEY = "GuildPlunderPoint";
    public const string m_strPlunderRankKEY = "PlunderRank";
    public const string m_strTeamKEY = "Team";

    public string a_strGuildName { get; private set; } = "";

    public KQ_GuildType a_eGuildType { get; private set; }

    /// <summary>The league of the guild war that it plays in.</summary>
    public KQ_GuildLeague a_eLeague => GetLeague(a_iTeam);

    /// <summary>What stands for it in the lists that mix bronze teams and guilds.</summary>
    public int a_iMyGuildOrTeamNumber =>
        a_eLeague == KQ_GuildLeague.Bronze ? GetTeamNumber(a_iTeam) : Account.a_vGuildPersonalInfo.a_iGuildNo;

    public int a_iHonor { get; set; }

    public byte a_btSkillPoint { get; set; }

    public int a_iSymbolID { get; private set; }

    public int a_iGuildRecruitRegion { get; set; }

    public KQ_GuildRecruitType a_eGuildRecruitType { get; set; }

    public byte a_btGuildRecruitLevel { get; set; }

    public string a_strDescription
    {
        get => Localization.Get(field);
        set;
    } = "";

    public DateTime a_dtUpdate { get; private set; }

    public DateTime a_dtCreate { get; private set; }

    public int[] a_iTargetTerritory { get; set; } = new int[m_iTargetTerritoryCount];

    public int a_iPlunderRank { get; set; }

    public int a_iPlunderPoint { get; set; }

    public int a_iTeam { get; set; }

    public KQ_GuildSkill[] a_vSKILLs { get; set; } = [];

    public static KQ_GuildLeague GetLeague(int iTeam) =>
        iTeam < m_iBronzeLeagueTeamCount ? KQ_GuildLeague.Bronze : KQ_GuildLeague.Master;

    public static int GetTeamNumber(int iTeam) => GetLeague(iTeam) == KQ_GuildLeague.Bronze ? int.MaxValue - iTeam : 0;

    public static int GetTeam(int iTeamNumber) => unchecked(int.MaxValue - iTeamNumber);

    public KQ_GuildSkill? SkillOf(KQ_GuildSkillKind eKind) => a_vSKILLs.ElementAtOrDefault((int)eKind - 1);

    public void ParseTargetTerritory(JsonNode vDATA) =>
        a_iTargetTerritory = [
            .. Enumerable
                .Range(1, m_iTargetTerritoryCount)
                .Select(iTarget => KQ_JSONCtrl.GetINT(vDATA, $"{m_strTargetTerriKEY}{iTarget}")),
        ];

    public void FromJSON(JsonNode vDATA)
    {
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, m_strNameKEY, "");
        a_eGuildType = (KQ_GuildType)KQ_JSONCtrl.GetBYTE(vDATA, m_strTypeKEY);
        a_iHonor = KQ_JSONCtrl.GetINT(vDATA, m_strHONORKEY);
        a_btSkillPoint = KQ_JSONCtrl.GetBYTE(vDATA, m_strSPKEY);
        a_iSymbolID = KQ_JSONCtrl.GetINT(vDATA, m_strSymbolKEY);
        a_iGuildRecruitRegion = KQ_JSONCtrl.GetINT(vDATA, m_strRecruitRegionKEY);
        a_eGuildRecruitType = (KQ_GuildRecruitType)KQ_JSONCtrl.GetBYTE(vDATA, m_strRecruitTypeKEY);
        a_btGuildRecruitLevel = KQ_JSONCtrl.GetBYTE(vDATA, m_strRecruitLevelKEY);
        a_strDescription = KQ_JSONCtrl.Get(vDATA, m_strDescriptionKEY, "");
        a_dtUpdate = KQ_JSONCtrl.GetDateTime(vDATA, m_strUpdateTimeKEY, true);
        a_dtCreate = KQ_JSONCtrl.GetDateTime(vDATA, m_strCreateTimeKEY, true);
        ParseTargetTerritory(vDATA);
        a_iPlunderRank = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderRankKEY);
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderPointKEY);
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, m_strTeamKEY);
    }
}
