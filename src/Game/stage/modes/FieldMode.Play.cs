namespace Orvane.Game;

// A field's boss belongs to all who have struck it, and only the room can share out what it drops.
internal abstract partial class FieldMode
{
    // The last claim of a boss's drops, until it is answered.
    private (int SpawnID, List<long> Earners)? m_vClaim;

    public override bool HasOtherPlayers => true;

    public override bool SavesDuringPlay => true;

    /// <summary>Tells a newcomer what each player has done to the boss.</summary>
    public abstract CC_RECORD CreateDamageRecord(List<long> vIDs, List<int> vDamage);

    /// <summary>The room's own count, or that of another player.</summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is CC_SUBJUGATE_INFO vShares)
            Play.OnCC_SUBJUGATE_INFO(vShares);
        else if (vMSG is CC_BATTLEFIELDINFO vTally)
            Play.OnCC_BATTLEFIELD_INFO(vTally);
    }

    /// <summary>For which missions count a boss. The room counts it too, also for who is away as it falls.</summary>
    public abstract KQ_MissionConditionType BossCondition { get; }

    /// <summary>A boss has dropped something for the player.</summary>
    public virtual void OnDrops() => KQ_MissionMGR.a_inst.AddMissionValue(BossCondition, 1);

    public override void OnHeroPlaced() => Play.OpenEntranceCTRL();

    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam)
    {
        if (vSpawn.a_eSquad == KQ_Squad.Boss)
            OnBossKill(vMonster, btTeam);

        vMonster.a_dicMonSpawnDamage?.Clear();
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.ResetTimeExp(vHero.GetTotalStageExp());
        vWindow.ResetTimeGold(vHero.GetTotalStageGold());
        if (Play.a_vReinforceMaterialData?.a_DicLog is { Count: > 0 } dicLog)
            vWindow.AddResourceItem(dicLog, Type);
    }

    protected virtual void OnBossKill(KQ_UnitBase vBoss, byte btTeam) => ClaimDrops(vBoss, btTeam);

    /// <summary>One of the team that has won asks for all of it.</summary>
    protected void ClaimDrops(KQ_UnitBase vBoss, byte btTeam)
    {
        if (Play.a_vMainChar.OrNull()?.m_btTEAM != btTeam)
            return;

        m_vClaim = (vBoss.a_vSpawnData!.a_iID, vBoss.GetSquadRewardPlayerList(Type, btTeam, Play.a_vDicCHARs));
        SendClaim();
    }

    /// <summary>Also after a lost connection, with which the answer may have gone.</summary>
    public void SendClaim()
    {
        if (m_vClaim is var (iSpawnID, vEarners))
            Play.RoomSession?.SendCS_MONITEMDROP_REQ(iSpawnID, vEarners);
    }

    public void OnClaimAnswered() => m_vClaim = null;
}
