/*
 * Keeps the state of the player's guild in memory. FromJSON overwrites the same object in place,
 * and properties with public setters can also be changed between loads. FromJSON does not read the
 * league or the skills, so they keep their values until other code sets them.
 */
namespace Orvane.Game;

/// <summary>The player's own guild.</summary>
public sealed class KQ_Guild
{
    public string a_strGuildName { get; private set; } = "";

    public KQ_GuildType a_eGuildType { get; private set; }

    /// <summary>The league of the guild war that it plays in.</summary>
    public KQ_GuildLeague a_eLeague { get; set; }

    public int a_iHonor { get; private set; }

    public byte a_btSkillPoint { get; set; }

    public int a_iSymbolID { get; private set; }

    public int a_iGuildRecruitRegion { get; set; }

    public KQ_GuildRecruitType a_eGuildRecruitType { get; set; }

    /// <summary>
    /// An index into the list of recruit levels and not a level itself. RequiredLevelAt turns such
    /// an index into the level.
    /// </summary>
    public byte a_btGuildRecruitLevel { get; set; }

    public string a_strDescription { get; set; } = "";

    public DateTime a_dtUpdate { get; private set; }

    public DateTime a_dtCreate { get; private set; }

    /// <summary>
    /// Has two entries even before the first load. FromJSON assigns a new array, so a reference
    /// taken earlier keeps the old numbers.
    /// </summary>
    public int[] a_iTargetTerritory { get; private set; } = [0, 0];

    public int a_iPlunderRank { get; set; }

    public int a_iPlunderPoint { get; set; }

    public int a_iTeam { get; set; }

    public KQ_GuildSkill[] a_vSKILLs { get; set; } = [];

    public void FromJSON(JsonNode vDATA)
    {
        a_strGuildName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        // The cast does not check the range, so a number without a name in the enum is kept as it
        // is.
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
        a_iTargetTerritory = [KQ_JSONCtrl.GetINT(vDATA, "Terri1"), KQ_JSONCtrl.GetINT(vDATA, "Terri2")];
        a_iPlunderRank = KQ_JSONCtrl.GetINT(vDATA, "PlunderRank");
        a_iPlunderPoint = KQ_JSONCtrl.GetINT(vDATA, "GuildPlunderPoint");
        a_iTeam = KQ_JSONCtrl.GetINT(vDATA, "Team");
    }
}
