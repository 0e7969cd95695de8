namespace Orvane.Game;

// Death, removal and revival of a unit. Also tells the level script about events of the unit, and carries out its
// actions.
public partial class KQ_UnitBase
{
    /// <summary>Seconds until a revival if there is no table row of the stage.</summary>
    private const float DefaultRevivalSeconds = 10;

    /// <summary>Seconds until the unit can be revived.</summary>
    [NotContent]
    public float m_fRemainRevivalTime;

    /// <summary>
    /// Events of this frame that the level script must be told. PERF: every hit adds one, so they are collected and
    /// handled together at the end of the frame.
    /// </summary>
    private readonly List<KQ_TriggerType> m_vEventsForScript = new(8);

    private readonly Action m_vSendEventsToScript;
    private readonly Action m_vRestoreWarped;
    private int m_iRevival;
    private int m_iNextRevival;
    private float m_fMeleeBotRevivalTime;
    private bool m_bIsWarped;

    public KQ_UnitBase()
    {
        // PERF: created once, so that a fight allocates nothing.
        m_vSendEventsToScript = SendEventsToScript;
        m_vRestoreWarped = RestoreWarped;
    }

    public float a_fRemainRevivalTime
    {
        get => m_fRemainRevivalTime;
        set => m_fRemainRevivalTime = value;
    }

    /// <summary>Number of revivals of the unit.</summary>
    public int a_iRevival
    {
        get => m_iRevival;
        set => m_iRevival = value;
    }

    /// <summary>
    /// Number of the revival that this client has asked for. It is higher than <see cref="a_iRevival"/> until the room
    /// confirms the revival.
    /// </summary>
    public int a_iNextRevival
    {
        get => m_iNextRevival;
        set => m_iNextRevival = value;
    }

    /// <summary>True if the unit has died or dodged in this frame. Missiles lose their target then.</summary>
    public bool a_bIsWarped => m_bIsWarped;

    /// <summary>
    /// Tables of the current level, or null outside a level. Unlike <c>a_inst</c>, this creates nothing.
    /// </summary>
    private static KQ_GameMGR? CurrentLevel => KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting;

    /// <summary>
    /// Lets the unit die, and tells the level script at the end of the frame.
    /// </summary>
    public virtual IEnumerator OnDIE()
    {
        // Without health, the unit counts as dead, even if it cannot play its death now.
        LoseAllHealth();
        StopSpawnANI();
        var hasBegunToDie = DoDIE();
        if (!hasBegunToDie)
            yield break;

        UpdateGaugeHP();
        if (m_eUnitTYPE == KQ_UnitType.Char)
            OnHeroDeath();

        SendState();

        // ResetWarped makes missiles lose the unit as their target. ClearAI ends its own attack.
        ResetWarped();
        ClearAI();
        if (m_bHideUnitUIOnDIE)
        {
            EnableUnitUI(bEnable: false, bDetach: true);
            DetachMoveToBossBTN();
        }

        yield return Wait.EndOfFrame;
        if (a_vSpawnGroup is { } vGroup && CurrentLevel.OrNull() is { } vLevel)
            TellScriptAboutDeath(vGroup, vLevel);
    }

    /// <summary>
    /// Runs the triggers for the death of this unit, and for that of its whole group or of all groups.
    /// </summary>
    private void TellScriptAboutDeath(KQ_SpawnGroupData vGroup, KQ_GameMGR vLevel)
    {
        OnSpawnTRAP(KQ_TriggerType.die);

        // The death of whole groups only matters where all monsters are enemies of the heroes.
        if (vLevel.a_vHostUI.OrNull() is not { m_bCannotBeTeamWithMonster: true } vStage)
            return;

        if (!vStage.ExistsAliveUnit(vGroup.a_iID))
            vLevel.DoTRIGGER(vGroup.GetTriggers(KQ_TriggerType.wiped), this, vGroup.a_iID);

        const int iAllGroups = 0;
        if (!vStage.ExistsAliveUnit(iAllGroups))
            vLevel.DoTRIGGER(KQ_TriggerType.wiped, this);
    }

    /// <summary>
    /// Shows the death of the unit. Returns false if that isn't possible now. A unit without animations just
    /// disappears.
    /// </summary>
    public virtual bool DoDIE()
    {
        OnLEAVE(bEnableUI: false);
        return true;
    }

    public virtual void OnLEAVE(bool bEnableUI) => Start(DoLEAVE(bEnableUI));

    /// <summary>Removes the unit at the end of the frame, and tells the level script and the room.</summary>
    /// <param name="bEnableUI">If true, the panel keeps showing the gauges of the unit.</param>
    public virtual IEnumerator DoLEAVE(bool bEnableUI)
    {
        yield return Wait.EndOfFrame;
        a_vTriggerCtrl.OrNull()?.ClearALL();
        OnSpawnTRAP(KQ_TriggerType.leave);
        SendCC_UNIT(bDeleted: true, bCheckREV: true);
        UnRegUNIT(bEnableUI);
        RootObject.Destroy();
    }

    /// <summary>Removes the whole unit immediately, without telling the room or the level script.</summary>
    public new void Remove()
    {
        a_vTriggerCtrl.OrNull()?.Remove();
        UnRegUNIT(bEnableUI: false);
        RootObject.Destroy();
    }

    /// <summary>
    /// Moves a dead hero or bot to the place of the revival, and asks the room to revive them. They stay dead until the
    /// room has confirmed it. Then <see cref="Revival"/> restores their health.
    /// </summary>
    /// <param name="isPay">True if the unit revives where it died. False if it moves to the given position.</param>
    /// <param name="vCharCtrl">
    /// The hero who is protected for a moment after the revival: this unit itself, or null for no protection.
    /// </param>
    public virtual void OnRevival(bool isPay, Vector3 vPOS, Vector3 vROT, KQ_CharacterCtrl? vCharCtrl)
    {
        if (!KQ_UIBase.a_bCanUseNET || !HasNoHealth)
            return;

        m_iNextRevival = m_iRevival + 1;
        m_fRemainRevivalTime = 0;
        var vProtectedHero = vCharCtrl.OrNull();
        vProtectedHero?.EnableImmotal();
        var bStaysInPlace = isPay;
        if (!bStaysInPlace)
        {
            ResetPOS(vPOS);
            ResetROT(vROT);
        }

        SendState();
        vProtectedHero?.m_vDynamicGaugeCtrl.OrNull()?.StartRevival();
        if (m_eUnitTYPE == KQ_UnitType.Char)
            SendOwnDefend(KQ_DefendAction.Revival, lValue: m_iNextRevival, iAmount: m_iMaxHP);
    }

    /// <summary>Revives the unit with full health.</summary>
    /// <param name="iRevival">Number of this revival. Does nothing if the unit has had it already.</param>
    /// <param name="vCharCtrl">This unit if it is a hero, otherwise null. A hero cannot be hurt for a moment.</param>
    public virtual void Revival(int iRevival, KQ_CharacterCtrl? vCharCtrl)
    {
        var hasHadThisRevival = m_iRevival >= iRevival;
        if (hasHadThisRevival)
            return;

        m_iRevival = iRevival;
        m_iNextRevival = iRevival;
        vCharCtrl.OrNull()?.EnableImmotal();
        RestoreLife();
    }

    private void RestoreLife()
    {
        if (IsDead())
            ResetFigure();

        m_iHP = m_iMaxHP;
        m_bIsDead = false;
        m_fRemainRevivalTime = 0;
        UpdateGaugeEXP();
        UpdateGaugeHP();
        ResetLevelUI();
    }

    /// <summary>Revives a dead bot of this client when its time has come. Runs in every frame.</summary>
    public virtual void CheckMeleeBotRevival()
    {
        if (HostStage.OrNull() is not { } vStage || CurrentStageRow is not { } vRow)
            return;

        m_fMeleeBotRevivalTime += Time.Delta;
        if (m_fMeleeBotRevivalTime < vRow.a_fRevivalRemainSec)
            return;

        m_fMeleeBotRevivalTime = 0;
        vStage.MeleeBotRevival(m_lUnitID);
    }

    /// <summary>Protects the unit from all hits for a few seconds, or starts that time again.</summary>
    public void EnableImmotal()
    {
        if (m_vImmotalFX.OrNull()?.Get<KQ_TimerCtrl>().OrNull() is not { } vTimer)
            return;

        vTimer.Owner.SetActive(false);
        vTimer.Owner.SetActive(true);
        vTimer.a_vTimer.a_fTime = KQ_FormulaData.GetImmotalTime();
        vTimer.ResetTimer();
    }

    public void DisableImmotal() => m_vImmotalFX.OrNull()?.SetActive(false);

    public virtual void OnFirstEnter() => InvokeFX(m_vEnterFX);

    /// <summary>
    /// Makes missiles lose this unit as their target. Sets <see cref="a_bIsWarped"/> until the end of the frame.
    /// </summary>
    public virtual void ResetWarped()
    {
        m_bIsWarped = true;
        AtEndOfFrame(m_vRestoreWarped);
    }

    public virtual void RestoreWarped() => m_bIsWarped = false;

    /// <summary>True if the room has been asked to revive the unit, but has not confirmed it yet.</summary>
    internal bool IsRevivalRequested => m_iRevival < m_iNextRevival;

    /// <summary>
    /// Tells the level script about an event of this unit. This is the same as <see cref="DoSpawnTRAP"/>.
    /// </summary>
    public void TellLevelScript(KQ_TriggerType eEvent) => DoSpawnTRAP(eEvent);

    /// <summary>Tells the level script about an event of this unit at the end of the frame.</summary>
    public virtual void DoSpawnTRAP(KQ_TriggerType eType)
    {
        if (a_vSpawnGroup == null)
            return;

        m_vEventsForScript.Add(eType);
        if (m_vEventsForScript.Count == 1)
            AtEndOfFrame(m_vSendEventsToScript);
    }

    /// <summary>
    /// Tells the level script about an event of this unit: first the triggers of its spawn group, and then those of the
    /// whole level. Units without a spawn group have no events.
    /// </summary>
    public virtual void OnSpawnTRAP(KQ_TriggerType eType)
    {
        if (a_vSpawnGroup is not { } vGroup || CurrentLevel.OrNull() is not { } vLevel)
            return;

        // A unit that leaves can no longer carry out actions.
        var vHost = eType == KQ_TriggerType.leave ? null : this;
        vLevel.DoTRIGGER(vGroup.GetTriggers(eType), vHost, vGroup.a_iID);
        vLevel.DoTRIGGER(eType, vHost);
    }

    public override bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
    {
        if (!base.OnACTION(vAction, vHost))
            return false;

        if (vAction is KQ_ActionUnit vUnitAction)
            OnACTION_UNIT(vUnitAction, vHost);

        return true;
    }

    public virtual void OnACTION_UNIT(KQ_ActionUnit? vAction, KQ_OBJBase? vHost)
    {
        if (vAction?.a_eActionUnitType == KQ_ActionUnitType.changeAI)
            ChangeAI(vAction, vHost);
    }

    /// <summary>
    /// Gives a monster the skills of another AI set. In a room, all clients do so when the message comes back.
    /// </summary>
    public virtual void ChangeAI(KQ_ActionUnit? vAction, KQ_OBJBase? vHost)
    {
        // The parameters are the type of the action, the AI set (a_iValue) and at least one group of monsters.
        const int iLeastParameters = 3;
        if (vAction == null || vAction.a_vParam.Length < iLeastParameters || a_vUnitDB is not { } vDB)
            return;

        var iSetID = vAction.a_iValue;
        if (vDB.a_iAI == iSetID)
            return;

        if (KQ_UIBase.a_bCanUseNET)
        {
            m_iNextAI = iSetID;
            SendState();
        }
        else
        {
            vDB.ResetSKILLs(iSetID);
        }
    }

    /// <summary>Resets the figure after a revival, so that it is as it was before the death.</summary>
    protected virtual void ResetFigure()
    {
        Owner.SetActive(false);
        Owner.SetActive(true);
    }

    /// <summary>Tells the level script about all events of this frame.</summary>
    private void SendEventsToScript()
    {
        try
        {
            // A trigger can cause further events, which are added to the list.
            for (var i = 0; i < m_vEventsForScript.Count; i++)
                OnSpawnTRAP(m_vEventsForScript[i]);
        }
        finally
        {
            m_vEventsForScript.Clear();
        }
    }

    /// <summary>Tells the audience, the list of players and the mode about the death of a hero.</summary>
    private void OnHeroDeath()
    {
        Spectators.Cheer(CheerReason.Death);
        if (this is KQ_CharacterCtrl)
            m_fRemainRevivalTime = CurrentStageRow?.a_fRevivalRemainSec ?? DefaultRevivalSeconds;

        if (HostStage.OrNull() is not { } vStage || !vStage.a_vMainChar.Exists())
            return;

        vStage.NotifyList(KQ_NotifyType.Update, m_lUnitID, lHostID: 0, bMercenarySkill: true);
        (vStage.Mode as OneOnOneMode)?.OnDeath(this);
    }
}
