namespace Orvane.Game;

public enum KQ_RaidStageDifficulty
{
    very_easy = 0,
    easy = 1,
    normal = 2,
    hard = 3,
    very_hard = 4,
    count = 5,
}

public enum KQ_RaidRewardKindType
{
    weapon = 0,
    armor = 1,
    subweapon = 2,
    accessories = 3,
    count = 4,
}

public enum KQ_RaidSlotInfo
{
    slot1 = 0,
    slot2 = 1,
    slot3 = 2,
    count = 3,
}

/// <summary>What the player has last chosen for a party raid. The menu shows it again, and "Again" uses it.</summary>
public sealed class KQ_RaidConfig
{
    /// <summary>Id of the first reward card in the shop. The hundreds above it are the kind of gear.</summary>
    private const int FirstRewardID = 103000;

    private KQ_RaidAlong?[] m_vALONGs = [];

    /// <summary>The companions in the second and third party slot. Returns a copy of the list.</summary>
    public KQ_RaidAlong?[] a_vALONGs => [.. m_vALONGs];

    /// <summary>Id of the reward group that the player has chosen.</summary>
    public int a_iGambleGroupID { get; private set; }

    public KQ_RaidStageDifficulty a_eDifficulty { get; private set; } = KQ_RaidStageDifficulty.count;

    public KQ_RaidRewardKindType a_eRewardSelect { get; private set; } = KQ_RaidRewardKindType.count;

    /// <summary>Returns the kind of gear that a reward card of the shop brings.</summary>
    public static KQ_RaidRewardKindType KindOf(int iShopID) => (KQ_RaidRewardKindType)(iShopID % FirstRewardID / 100);

    /// <summary>Remembers the choices with which the player has just started a raid.</summary>
    public void ResetConfig(
        KQ_RaidRewardKindType eReward,
        int iGambleGroupID,
        KQ_RaidStageDifficulty eDifficulty,
        KQ_RaidAlong?[] vALONGs
    )
    {
        a_eRewardSelect = eReward;
        a_iGambleGroupID = iGambleGroupID;
        a_eDifficulty = eDifficulty;
        m_vALONGs = [.. vALONGs];
    }

    /// <summary>
    /// Prepares a bot for each companion. Each party slot has its own place in the stage, which stays free if the slot
    /// is empty. Replaces the bots of an earlier fight.
    /// </summary>
    public void CreateBots(KQ_StageData vStage)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        foreach (var (vAlong, vPlace) in m_vALONGs.Zip(vStage.a_vStageBotData ?? []))
        {
            if (vAlong == null)
                continue;

            // The gear and skills may belong to one of the player's heroes, which the fight must not change.
            var vBot = vAlong.Copy();
            KQ_ResMGR.a_inst.AddBOT(
                vBot.a_vITEMs,
                vBot.a_vSKILLs,
                vBot.a_vCOSTUMEs,
                vBot.a_vANCIENTs,
                vBot.a_lExp,
                vBot.a_eGearSet,
                vBot.a_eClassType,
                vBot.a_strNickName,
                vPlace.a_vPosition,
                vPlace.a_vRotation,
                vPlace.a_eRelation,
                vPlace.a_fRange,
                vBot.a_strGuildName,
                vBot.a_iGuildSymbolID
            );
        }
    }
}
