namespace Orvane.Game;

/// <summary>The player's own guild.</summary>
public sealed class KQ_Guild : IGuildFacts
{
    /// <summary>Lower team values are teams of the bronze league; all others mean the master league.</summary>
    public const int m_iBronzeLeagueTeamCount = 100;

    public string a_strGuildName { get; private set; } = "";

    public KQ_GuildType a_eGuildType { get; private set; }

    /// <summary>The league of the guild war that it plays in.</summary>
    public KQ_GuildLeague a_eLeague => GetLeague(a_iTeam);

    /// <summary>What stands for it in the lists that mix bronze teams and guilds.</summary>
    public int a_iMyGuildOrTeamNumber => a_eLeague == KQ_GuildLeague.Bronze
        ? GetTeamNumber(a_iTeam)
        : Account.a_vGuildPersonalInfo.a_iGuildNo;

    public int a_iHonor { get; private set; }

    public byte a_btSkillPoint { get; set; }

    public int a_iSymbolID { get; private set; }

    public int a_iGuildRecruitRegion { get; set; }

    public KQ_GuildRecruitType a_eGuildRecruitType { get; set; }

    public byte a_btGuildRecruitLevel { get; set; }

    public string a_strDescription { get; set; } = "";

    public DateTime a_dtUpdate { get; private set; }

    public DateTime a_dtCreate { get; private set; }

    public int[] a_iTargetTerritory { get; set; } = [0, 0];

    public int a_iPlunderRank { get; set; }

    public int a_iPlunderPoint { get; set; }

    public int a_iTeam { get; set; }

    public KQ_GuildSkill[] a_vSKILLs { get; set; } = [];

    public static KQ_GuildLeague GetLeague(int iTeam) => iTeam < m_iBronzeLeagueTeamCount ? KQ_GuildLeague.Bronze : KQ_GuildLeague.Master;

    public static int GetTeamNumber(int iTeam) => GetLeague(iTeam) == KQ_GuildLeague.Bronze ? int.MaxValue - iTeam : 0;

    public static int GetTeam(int iTeamNumber) => unchecked(int.MaxValue - iTeamNumber);

    public KQ_GuildSkill? SkillOf(KQ_GuildSkillKind eKind) => a_vSKILLs.ElementAtOrDefault((int)eKind - 1);

    public void ParseTargetTerritory(JsonNode vDATA) =>
        a_iTargetTerritory = [KQ_JSONCtrl.GetINT(vDATA, "Terri1"), KQ_JSONCtrl.GetINT(vDATA, "Terri2")];

    public void FromJSON(JsonNode vDATA)
    {
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        a_eGuildType = (KQ_GuildType)KQ_JSONCtrl.GetBYTE(vDATA, "Type");
        a_iHonor = KQ_JSONCtrl.GetINT(vDATA, "Honor");
        a_btSkillPoint = KQ_JSONCtrl.GetBYTE(vDATA, "SkillPoint");
        a_iSymbolID = KQ_JSONCtrl.GetINT(vDATA, "Symbol");
        a_iGuildRecruitRegion = KQ_JSONCtrl.GetINT(vDATA, "Region");
        a_eGuildRecruitType = (KQ_GuildRecruitType)KQ_JSONCtrl.GetBYTE(vDATA, "Recruit Type");
        a_btGuildRecruitLevel = KQ_JSONCtrl.GetBYTE(vDATA, "Recruit Level");
        a_strDescription = KQ_JSONCtrl.Get(vDATA, "Description", "");
        a_dtUpdate = KQ_JSONCtrl.GetDateTime(vDATA, "Update Time", true);
        a_dtCreate = KQ_JSONCtrl.GetDateTime(vDATA, "Create Time", true);
        ParseTargetTerritory(vDATA);
        a_iPlunderRank = KQ_JSONCtrl.GetINT(vDATA, "PlunderRank");
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, "GuildPlunderPoint");
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, "Team");
    }
}
