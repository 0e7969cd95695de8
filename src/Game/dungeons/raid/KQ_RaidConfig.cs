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

/// <summary>The last choice of a party raid, kept so that it can be offered again.</summary>
public sealed class KQ_RaidConfig
{
    private const int FirstRewardID = 103000;

    private KQ_RaidAlong?[] m_vALONGs = [];

    /// <summary>A copy; the companions of the second and the third slot.</summary>
    public KQ_RaidAlong?[] a_vALONGs => [.. m_vALONGs];

    public int a_iGambleGroupID { get; private set; }

    public KQ_RaidStageDifficulty a_eDifficulty { get; private set; } = KQ_RaidStageDifficulty.count;

    public KQ_RaidRewardKindType a_eRewardSelect { get; private set; } = KQ_RaidRewardKindType.count;

    /// <summary>The kind of gear that a reward card of the catalogue stands for.</summary>
    public static KQ_RaidRewardKindType KindOf(int iShopID) => (KQ_RaidRewardKindType)(iShopID % FirstRewardID / 100);

    public void ResetConfig(
        KQ_RaidRewardKindType eReward,
        int iGambleGroupID,
        KQ_RaidStageDifficulty eDifficulty,
        KQ_RaidAlong?[] vALONGs
    ) =>
        (a_eRewardSelect, a_iGambleGroupID, a_eDifficulty, m_vALONGs) = (
            eReward,
            iGambleGroupID,
            eDifficulty,
            [.. vALONGs]
        );

    /// <summary>
    /// Hands fresh companions to the coming stage, one for each of its bot rows, in place of any earlier fight's.
    /// </summary>
    public void CreateBots(KQ_StageData vStage)
    {
        KQ_ResMGR.a_inst.ClearBOTs();
        foreach (var (vAlong, vPlace) in m_vALONGs.Zip(vStage.a_vStageBotData ?? []))
        {
            if (vAlong?.Copy() is not { } vBot)
                continue;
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
