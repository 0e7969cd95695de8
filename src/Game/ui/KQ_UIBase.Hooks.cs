namespace Orvane.Game;

// Features call these methods on the current screen without knowing which screen it is. They do nothing, unless a
// screen overrides them.
public partial class KQ_UIBase
{
    /// <summary>The scene's cutscene player.</summary>
    public KQ_CutsceneCtrl? m_vCutScene;

    /// <summary>The view of a player's profile.</summary>
    public KQ_UserInformationCtrl? m_vUserInformationCtrl;

    public KQ_UserInformationCtrl? a_vUserInformationCTRL => m_vUserInformationCtrl;

    [NotContent]
    public KQ_ShopResultItemCtrl? a_vShopResultCTRL { get; set; }

    /// <summary>Calls a method by its name, if this screen has it.</summary>
    public void RunIfAvailable(string strOperation, params object?[] vPARAMs)
    {
        if (Operation.GetOverloads(GetType(), strOperation).Length > 0)
            ExecDelegate(CreateEventDelegate(this, strOperation, vPARAMs));
    }

    /// <summary>
    /// Runs when the account differs from the service and the player has declined to reload it. The skill screen then
    /// undoes its last change.
    /// </summary>
    public virtual void OnSyncAPICancel() => (a_vCurrentUI.OrNull() as KQ_SkillUI)?.OnAPI_SKILL_UPDATE_FAILED();

    /// <summary>Adds what the screen itself shows. Its popups, lists and bars add their own values.</summary>
    public virtual void AddShownValues(ref StateHash hash) => hash.AddBonusEvents();

    public virtual void Redraw()
    {
        UpdateEVENT();
        CheckEVENT();
    }

    /// <summary>The player has selected a stage on the world map.</summary>
    /// <param name="bKeepBoosts">True if the player comes from the stage before or after it.</param>
    public virtual void OnSTAGE(int iStageID, bool bKeepBoosts) { }

    /// <summary>A hero has earned gold in a fight.</summary>
    public virtual void OnEventGold(KQ_UnitBaseDB vUnitDB, long lAmount) { }

    /// <summary>A hero has got an item in a fight.</summary>
    public virtual void OnAddDropITEM(KQ_UnitBaseDB vUnitDB, KQ_ItemBase? vItem) { }

    /// <summary>A hero has done something in a fight that missions count.</summary>
    public virtual void AddMissionValue(KQ_UnitBaseDB vUnit, KQ_MissionConditionType eType, int iValue) { }

    /// <summary>A unit has taken damage that counts for the contribution of the attacker.</summary>
    public virtual void CalcLevelOfContribution(int iDamage, KQ_UnitBase? vAttacker) { }

    public virtual void OnMercenaryTitleChange(KQ_MercenaryTitleData? vTitle) { }

    /// <summary>Shows the bonus events that are active now.</summary>
    public virtual void UpdateEVENT() { }

    public virtual void UpdateGuildUI() { }

    /// <summary>Opens the window in which a live raid is prepared. Only the town has it.</summary>
    public virtual void RaidPrepareBegin() { }

    public virtual void RealTimeRaidStartREQ() { }

    public virtual void RealTimeRaidStartACK() { }

    public virtual void RealTimeRaidHostACK(CS_RAIDHOST_ACK vRecord) { }

    public virtual void RequestDetailInfo(long lUserNo, int iGameDB, string strNickName) { }
}
