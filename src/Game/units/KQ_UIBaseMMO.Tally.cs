namespace Orvane.Game;

// Damage to the boss of a field. Players who enter later have not seen the hits before, so all others send them the
// damage that they have counted.
public partial class KQ_UIBaseMMO
{
    /// <summary>
    /// Tells a player who has just entered how much damage each player has done to the boss. Also updates the shares on
    /// this client, because its list of players has a new entry.
    /// </summary>
    /// <param name="lTargetID">ID of the new player.</param>
    public virtual void SendCC_BATTLE_INFO(KQ_PlayUI? vHostUI, long lTargetID)
    {
        if (vHostUI.OrNull() is not { Mode: FieldMode vField } vStage)
            return;

        if (m_vMainChar.OrNull() is not { } vHero || vHero.IsControlledElsewhere)
            return;

        if (CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        var vBoss = Bosses().FirstOrDefault(vUnit => vUnit.m_dicMonSpawnDamage != null);
        vBoss?.ShowAllShares(vStage);

        // Before the first hit on a boss, the lists are empty.
        var dicDamage = vBoss?.m_dicMonSpawnDamage ?? [];
        vRoom.SendCS_BROADCASTING(lTargetID, vField.CreateDamageRecord([.. dicDamage.Keys], [.. dicDamage.Values]));
    }

    public virtual void OnCC_SUBJUGATE_INFO(CC_SUBJUGATE_INFO vMSG) => TakeOverDamage(vMSG.m_lstUserID, vMSG.m_iDamage);

    public virtual void OnCC_BATTLEFIELD_INFO(CC_BATTLEFIELDINFO vMSG) =>
        TakeOverDamage(vMSG.m_lstUserID, vMSG.m_iDamage);

    internal IEnumerable<KQ_UnitBase> Bosses() =>
        a_dicUNIT.Values.Where(vUnit => vUnit.OrNull()?.a_vSpawnData?.a_eSquad == KQ_Squad.Boss);

    /// <summary>Takes over the damage to the present boss that another client has counted.</summary>
    private void TakeOverDamage(List<long> vPlayerIDs, List<int> vDamage)
    {
        if (this is not KQ_PlayUI vStage || vPlayerIDs.Count != vDamage.Count)
            return;

        if (Bosses().FirstOrDefault().OrNull() is not { } vBoss)
            return;

        vBoss.StartCountingDamage(vStage);

        // With bInit, a total isn't added. It replaces the one that this client has counted, if it is higher.
        foreach (var (lPlayerID, iTotal) in vPlayerIDs.Zip(vDamage))
            vBoss.CalcSquadDamage(lPlayerID, iTotal, vStage, bInit: true);
    }
}
