namespace Orvane.Game;

// A newcomer has seen none of the hits on a field's boss, so everybody tells him the damage that he has counted.
public partial class KQ_UIBaseMMO
{
    public virtual void SendCC_BATTLE_INFO(KQ_PlayUI? vHostUI, long lTargetID)
    {
        if (
            vHostUI.OrNull() is not { Mode: FieldMode vField } vStage
            || m_vMainChar.OrNull()?.CanREV() != false
            || CheckSession(GROUP_TYPE.GAME_ROOM) is not { } vRoom
        )
        {
            return;
        }

        var vBoss = Bosses().FirstOrDefault(vUnit => vUnit.m_dicMonSpawnDamage != null);
        List<long> vIDs = [.. vBoss.OrNull()?.m_dicMonSpawnDamage!.Keys.AsEnumerable() ?? []];
        var vDamage = vIDs.ConvertAll(lID => vBoss!.m_dicMonSpawnDamage![lID]);
        vIDs.ForEach(lID => vBoss!.CalcSquadDamage(lID, 0, vStage, false));
        vRoom.SendCS_BROADCASTING(lTargetID, vField.CreateDamageRecord(vIDs, vDamage));
    }

    public virtual void OnCC_SUBJUGATE_INFO(CC_SUBJUGATE_INFO vMSG) => MergeTally(vMSG.m_lstUserID, vMSG.m_iDamage);

    public virtual void OnCC_BATTLEFIELD_INFO(CC_BATTLEFIELDINFO vMSG) => MergeTally(vMSG.m_lstUserID, vMSG.m_iDamage);

    internal IEnumerable<KQ_UnitBase> Bosses() =>
        a_dicUNIT.Values.Where(vUnit => vUnit.OrNull()?.a_vSpawnData?.a_eSquad == KQ_Squad.Boss);

    private void MergeTally(List<long> vIDs, List<int> vDamage)
    {
        if (this is not KQ_PlayUI vStage || vIDs.Count != vDamage.Count)
            return;

        var vBoss = Bosses().FirstOrDefault().OrNull();
        vBoss?.BeginTally(vStage);
        foreach (var (lID, iDamage) in vIDs.Zip(vDamage))
        {
            if (vBoss != null)
                vBoss.CalcSquadDamage(lID, iDamage, vStage, true);
            else
                vStage.ShowShare(lID, iDamage, vStage.a_vGamePanel.OrNull()?.a_iRaidBossHP ?? 0);
        }
    }
}
