namespace Orvane.Game;

/// <summary>The settings that the guild screens hand to a territory or plunder battle.</summary>
public sealed class KQ_TerritoryConfig
{
    /// <summary>
    /// The one that the sign-in manager holds, made when it has none. Who only looks asks the manager himself.
    /// </summary>
    public static KQ_TerritoryConfig Held => KQ_AccountMGR.a_inst.a_vTerritoryConfig ??= new();

    /// <summary>The party, in the order in which its members were chosen.</summary>
    public List<KQ_TerritoryAlong> a_vTerritoryMemberList { get; } = [];

    public int a_iAlongTerritoryID { get; set; } = 1;

    public string a_strPlunderAttackGuild { get; set; } = "";

    /// <summary>A plunder battle has ended and the town has yet to show its outcome.</summary>
    public bool a_bPlunderEndCheck { get; set; }
}

/// <summary>A guild mate's hero as he was loaded, from which his copy is built.</summary>
public sealed record KQ_TerritoryAlong(
    long a_lExp,
    KQ_GearSetType a_eGearSet,
    KQ_ClassType a_eClassType,
    KQ_GearItem?[]? a_vGEARs,
    KQ_CharSkillBase?[]? a_vSKILLs,
    KQ_CostumeItem?[]? a_vCOSTUMEs,
    KQ_AncientForce?[]? a_vANCIENTs,
    KQ_GuildMember a_vGuildMember
);
