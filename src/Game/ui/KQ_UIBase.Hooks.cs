namespace Orvane.Game;

// What features keep on the current screen and tell it, whichever it is. Only the screens that care override the hooks.
public partial class KQ_UIBase
{
    /// <summary>The scene's cutscene player.</summary>
    public KQ_CutsceneCtrl? m_vCutScene;

    /// <summary>The view of a player's profile.</summary>
    public KQ_UserInformationCtrl? m_vUserInformationCtrl;

    public KQ_UserInformationCtrl? a_vUserInformationCTRL => m_vUserInformationCtrl;

    [NotContent]
    public KQ_ShopResultItemCtrl? a_vShopResultCTRL { get; set; }

    /// <summary>Runs an operation that only some screens have, if this is one of them.</summary>
    public void RunIfOffered(string strOperation, params object?[] vPARAMs)
    {
        if (Operation.GetOverloads(GetType(), strOperation).Length > 0)
            ExecDelegate(CreateEventDelegate(this, strOperation, vPARAMs));
    }

    /// <summary>
    /// The player has declined to reload an account that is out of step; the skill screen then undoes its change.
    /// </summary>
    public virtual void OnSyncAPICancel() => (a_vCurrentUI.OrNull() as KQ_SkillUI)?.OnAPI_SKILL_UPDATE_FAILED();

    /// <summary>What the screen itself shows. Its windows, lists and bars watch their own.</summary>
    public virtual void AddShownValues(ref StateHash hash) => hash.AddBonusEvents();

    public virtual void Redraw()
    {
        UpdateEVENT();
        CheckEVENT();
    }

    public virtual void OnSTAGE(int iStageID, bool bFlag) { }

    public virtual void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }

    public virtual void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem) { }

    public virtual void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue) { }

    public virtual void CalcLevelOfContribution(int iDamage, KQ_UnitBase? vAttacker) { }

    public virtual void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle) { }

    public virtual void UpdateEVENT() { }

    public virtual void UpdateGuildUI() { }

    /// <summary>The town opens the preparation of a raid.</summary>
    public virtual void RaidPrepareBegin() { }

    public virtual void RealTimeRaidStartREQ() { }

    public virtual void RealTimeRaidStartACK() { }

    public virtual void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) { }

    public virtual void RequestDetailInfo(long lUserNo, int iGameDB, string strNickName) { }
}
