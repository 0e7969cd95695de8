namespace Orvane.Game;

// What the world map asks of the missions. Without their table none is ever due.
public partial class KQ_UIBase
{
    public IEnumerator TryGetLevelUpReward()
    {
        yield break;
    }

    public IEnumerator CheckCompleteLoopMission()
    {
        yield break;
    }
}

public partial class KQ_MissionMGR
{
    public List<KQ_MissionBase> GetMissionBase(KQ_MissionType eType) =>
        m_vMissions.FindAll(vOne => vOne.a_vMissionData.a_eMissionType == eType);

    public KQ_MissionBase? GetMission(KQ_MissionType eType, byte btSlot, int iStageID) =>
        GetMissionBase(eType).Find(vMission => vMission.a_lGUID == iStageID * 10L + btSlot);

    public void AddStageLoopMission(byte btSlot, int iStageID) { }
}

public partial class KQ_AccountCtrl
{
    /// <summary>Deals what the last reward has brought as cards.</summary>
    public void Mission_GetReward(KQ_MissionCtrl? vRow)
    {
        if (KQ_MissionCtrl.a_vLIST.Count + KQ_ShopMGR.a_inst.a_vRandResourceItem.Count is > 0 and var iCount)
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Mission, SHOW_ACTION_TYPE.None, iCount, vCards =>
                vCards.a_vCompleteMissionCtrl = vRow);
    }
}
