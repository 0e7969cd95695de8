namespace Orvane.Game;

// Play in a field. The drops of a boss belong to all players who have hit it, so only the room can divide them.
internal abstract partial class FieldMode
{
    // Latest request for the drops of a boss, until the room has replied: spawn row of the boss, and the players who
    // have earned a share.
    private (int SpawnID, List<long> Earners)? m_vClaim;

    public override bool HasOtherPlayers => true;

    public override bool SavesDuringPlay => true;

    /// <summary>Creates the message that tells a new player how much damage each player has done to the boss.</summary>
    public abstract CC_RECORD CreateDamageRecord(List<long> vIDs, List<int> vDamage);

    /// <summary>Called when the room or another player sends the damage or the score of all players.</summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is CC_SUBJUGATE_INFO vShares)
            Play.OnCC_SUBJUGATE_INFO(vShares);
        else if (vMSG is CC_BATTLEFIELDINFO vTally)
            Play.OnCC_BATTLEFIELD_INFO(vTally);
    }

    /// <summary>
    /// Mission condition that counts the bosses of this field. The room counts them as well, for players who are
    /// disconnected when the boss dies.
    /// </summary>
    public abstract KQ_MissionConditionType BossCondition { get; }

    /// <summary>Called when the player has got drops of a boss. Counts the boss for the missions.</summary>
    public virtual void OnDrops() => KQ_MissionMGR.a_inst.AddMissionValue(BossCondition, 1);

    public override void OnHeroPlaced() => Play.OpenEntranceCTRL();

    /// <summary>Called when a monster has died. After a boss, the players can get its drops.</summary>
    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam)
    {
        if (vSpawn.a_eSquad == KQ_Squad.Boss)
            OnBossKill(vMonster, btTeam);

        vMonster.a_dicMonSpawnDamage?.Clear();
    }

    /// <summary>Shows gold, experience and the materials that the bosses have dropped.</summary>
    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.ResetTimeExp(vHero.GetTotalStageExp());
        vWindow.ResetTimeGold(vHero.GetTotalStageGold());
        if (Play.a_vReinforceMaterialData?.a_DicLog is { Count: > 0 } dicMaterials)
            vWindow.AddResourceItem(dicMaterials, Type);
    }

    /// <summary>Called when a boss has died.</summary>
    /// <param name="btTeam">Team of the player who has killed it.</param>
    protected virtual void OnBossKill(KQ_UnitBase vBoss, byte btTeam) => ClaimDrops(vBoss, btTeam);

    /// <summary>
    /// Asks the room what a dead boss has dropped for the player. Only the team that has killed the boss gets drops.
    /// </summary>
    protected void ClaimDrops(KQ_UnitBase vBoss, byte btTeam)
    {
        if (Play.a_vMainChar.OrNull()?.m_btTEAM != btTeam)
            return;

        var vEarners = vBoss.GetSquadRewardPlayerList(Type, btTeam, Play.a_vDicCHARs);
        m_vClaim = (vBoss.a_vSpawnData!.a_iID, vEarners);
        SendClaim();
    }

    /// <summary>
    /// Sends the latest request for drops. Called again after a lost connection, because the request or its reply may
    /// have been lost.
    /// </summary>
    public void SendClaim()
    {
        if (m_vClaim is { } vClaim)
            Play.RoomSession?.SendCS_MONITEMDROP_REQ(vClaim.SpawnID, vClaim.Earners);
    }

    /// <summary>Called when the room has replied to the request.</summary>
    public void OnDropRequestAnswered() => m_vClaim = null;
}
