namespace Orvane.Game;

/// <summary>What the player has selected in the guild screens for a territory battle or a plunder.</summary>
public sealed class KQ_TerritoryConfig
{
    /// <summary>
    /// Returns the account manager's object and creates it if there is none. Code that only reads should use
    /// <c>a_vTerritoryConfig</c> instead, which can be null.
    /// </summary>
    public static KQ_TerritoryConfig Held => KQ_AccountMGR.a_inst.a_vTerritoryConfig ??= new();

    /// <summary>The guild members in the party, in the order in which they were selected.</summary>
    public List<KQ_TerritoryAlong> a_vTerritoryMemberList { get; } = [];

    /// <summary>Id of the selected territory.</summary>
    public int a_iAlongTerritoryID { get; set; } = 1;

    /// <summary>Name of the guild or team whose core the player attacks or defends.</summary>
    public string a_strPlunderAttackGuild { get; set; } = "";

    /// <summary>True if a plunder has ended and the town has not shown the result yet.</summary>
    public bool a_bPlunderEndCheck { get; set; }
}

/// <summary>The hero of a guild member, from which a bot for a territory battle is created.</summary>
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
