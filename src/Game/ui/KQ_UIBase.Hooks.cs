namespace Orvane.Game;

// What features tell the current screen, whichever it is. Only the screens that care override these.
public partial class KQ_UIBase
{
    /// <summary>The player has declined to reload an account that is out of step; the skill screen then undoes its change.</summary>
    public virtual void OnSyncAPICancel() { }

    /// <summary>A screen that repeats stages shows what the run has brought.</summary>
    public virtual void CheckContinuityExploreRsult() { }

    public void OnCheckContinuityExploreRsult() => CheckContinuityExploreRsult();

    public virtual void OnSTAGE(int iStageID, bool bFlag) { }

    public virtual void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue) { }

    public virtual bool IsExtraRewardSTEP() => false;

    public virtual void RightTopNotify(KQ_RightTopNotify eType, bool bEnable) { }

    public virtual void UpdateEVENT() { }

    public virtual void UpdateGuildUI() { }

    public virtual void ResetBattleFieldState(CS_BATTLEFIELDSTATUS_ACK vRecord) { }

    public virtual void ResetFreeFightState(CS_MELEESTATUS_ACK vRecord) { }

    public virtual void OnConquestStatus(CS_CONQUESTSTATUS_ACK vRecord) { }

    /// <summary>The town opens the preparation of a raid.</summary>
    public virtual void RaidPrepareBegin() { }

    public virtual void RealTimeRaidStartREQ() { }

    public virtual void RealTimeRaidStartACK() { }

    public virtual void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) { }

    public virtual void RequestDetailInfo(long lUserNo, int iGameDB, string strNickName) { }
}
