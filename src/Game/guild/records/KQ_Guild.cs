namespace Orvane.Game;

/// <summary>The guild of which the player is a member.</summary>
public sealed class KQ_Guild : IGuildFacts
{
    /// <summary>
    /// Number of teams in the bronze league. Team numbers from this on mean that the guild is in the master league.
    /// </summary>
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

    /// <summary>League in which the guild plays the plunder.</summary>
    public KQ_GuildLeague a_eLeague => GetLeague(a_iTeam);

    /// <summary>
    /// Number of this guild in lists that contain bronze teams as well as guilds. In the bronze league, this is the
    /// number of the guild's team.
    /// </summary>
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

    /// <summary>
    /// Returns the number of a bronze team in lists that also contain guilds. Teams count down from the highest number,
    /// because guild numbers count up from 1. Returns 0 for the master league, which has no teams.
    /// </summary>
    public static int GetTeamNumber(int iTeam) => GetLeague(iTeam) == KQ_GuildLeague.Bronze ? int.MaxValue - iTeam : 0;

    /// <summary>Returns the bronze team, beginning with 0, from its number in lists that also contain guilds.</summary>
    public static int GetTeam(int iTeamNumber) => unchecked(int.MaxValue - iTeamNumber);

    /// <summary>Returns the guild's skill of a kind, or null if the guild has none.</summary>
    public KQ_GuildSkill? SkillOf(KQ_GuildSkillKind eKind)
    {
        // The kinds begin with 1.
        return a_vSKILLs.ElementAtOrDefault((int)eKind - 1);
    }

    /// <summary>Reads the territories that the guild wants to attack.</summary>
    public void ParseTargetTerritory(JsonNode vDATA) =>
        a_iTargetTerritory = [
            .. Enumerable
                .Range(1, m_iTargetTerritoryCount)
                .Select(iTarget => KQ_JSONCtrl.GetINT(vDATA, $"{m_strTargetTerriKEY}{iTarget}")),
        ];

    /// <summary>Reads the player's guild from a reply of the service.</summary>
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

        // The game shows neither date. A missing one is read as the latest possible date.
        a_dtUpdate = KQ_JSONCtrl.GetDateTime(vDATA, m_strUpdateTimeKEY, bDefaultMax: true);
        a_dtCreate = KQ_JSONCtrl.GetDateTime(vDATA, m_strCreateTimeKEY, bDefaultMax: true);

        ParseTargetTerritory(vDATA);
        a_iPlunderRank = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderRankKEY);
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, m_strPlunderPointKEY);
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, m_strTeamKEY);
    }
}
