namespace Orvane.Game;

// Dying, leaving and coming back, and what the level's script hears of a unit and asks of it.
public partial class KQ_UnitBase
{
    private const float RevivalWaitWithoutStage = 10;

    /// <summary>Seconds until it may come back.</summary>
    [NotContent]
    public float m_fRemainRevivalTime;

    // PERF: every hit raises a trap, so they wait in a list and not in a routine each.
    private readonly List<KQ_TriggerType> m_vDueTRAPs = new(8);
    private readonly Action m_vSpringTRAPs;
    private readonly Action m_vRestoreWarped;
    private int m_iRevival;
    private int m_iNextRevival;
    private float m_fMeleeBotRevivalTime;
    private bool m_bIsWarped;

    public KQ_UnitBase() => (m_vSpringTRAPs, m_vRestoreWarped) = (SpringTRAPs, RestoreWarped);

    public float a_fRemainRevivalTime
    {
        get => m_fRemainRevivalTime;
        set => m_fRemainRevivalTime = value;
    }

    /// <summary>How often it has come back.</summary>
    public int a_iRevival
    {
        get => m_iRevival;
        set => m_iRevival = value;
    }

    /// <summary>One more than that while the room has yet to confirm a revival.</summary>
    public int a_iNextRevival
    {
        get => m_iNextRevival;
        set => m_iNextRevival = value;
    }

    /// <summary>It has died or dodged in this frame, which shakes off missiles.</summary>
    public bool a_bIsWarped => m_bIsWarped;

    /// <summary>None outside a level, where no manager must be made just to be asked.</summary>
    private static KQ_GameMGR? HeldLevel => KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting;

    public virtual IEnumerator OnDIE()
    {
        m_iHP = m_iDeadHP;
        StopSpawnANI();
        if (!DoDIE())
            yield break;

        UpdateGaugeHP();
        if (m_eUnitTYPE == KQ_UnitType.Char)
            ReportCharacterDeath();

        SendCC_UNIT(false, true);
        ResetWarped();
        ClearAI();
        if (m_bHideUnitUIOnDIE)
        {
            EnableUnitUI(false, true);
            DetachMoveToBossBTN();
        }

        yield return Wait.EndOfFrame;
        if (a_vSpawnGroup is not { } vGroup || HeldLevel.OrNull() is not { } vLevel)
            yield break;

        OnSpawnTRAP(KQ_TriggerType.die);
        if (vLevel.a_vHostUI.OrNull() is not { m_bCannotBeTeamWithMonster: true } vStage)
            yield break;

        if (!vStage.ExistsAliveUnit(vGroup.a_iID))
            vLevel.DoTRIGGER(vGroup.GetTriggers(KQ_TriggerType.wiped), this, vGroup.a_iID);

        if (!vStage.ExistsAliveUnit(0))
            vLevel.DoTRIGGER(KQ_TriggerType.wiped, this);
    }

    /// <summary>Shows the death; false when it cannot begin yet.</summary>
    public virtual bool DoDIE()
    {
        OnLEAVE(false);
        return true;
    }

    public virtual void OnLEAVE(bool bEnableUI) => Start(DoLEAVE(bEnableUI));

    public virtual IEnumerator DoLEAVE(bool bEnableUI)
    {
        yield return Wait.EndOfFrame;
        a_vTriggerCtrl.OrNull()?.ClearALL();
        OnSpawnTRAP(KQ_TriggerType.leave);
        SendCC_UNIT(true, true);
        UnRegUNIT(bEnableUI);
        RootObject.Destroy();
    }

    /// <summary>Takes the whole unit away without a word to the room or the level.</summary>
    public new void Remove()
    {
        a_vTriggerCtrl.OrNull()?.Remove();
        UnRegUNIT(false);
        RootObject.Destroy();
    }

    /// <summary>Asks the room for a revival. One that is paid for happens on the spot.</summary>
    public virtual void OnRevival(bool isPay, Vector3 vPOS, Vector3 vROT, KQ_CharacterCtrl? vCharCtrl)
    {
        if (!KQ_UIBase.a_bCanUseNET || !IsDie())
            return;

        m_iNextRevival = m_iRevival + 1;
        m_fRemainRevivalTime = 0;
        vCharCtrl.OrNull()?.EnableImmotal();
        if (!isPay)
        {
            ResetPOS(vPOS);
            ResetROT(vROT);
        }

        SendCC_UNIT(false, true);
        vCharCtrl.OrNull()?.m_vDynamicGaugeCtrl.OrNull()?.StartRevival();
        if (m_eUnitTYPE == KQ_UnitType.Char)
            SendOwnDefend(KQ_DefendAction.Revival, m_iNextRevival, m_iMaxHP);
    }

    /// <summary>Brings it back for that time; a repeated or late count does nothing.</summary>
    public virtual void Revival(int iRevival, KQ_CharacterCtrl? vCharCtrl)
    {
        if (m_iRevival >= iRevival)
            return;

        m_iNextRevival = m_iRevival = iRevival;
        vCharCtrl.OrNull()?.EnableImmotal();
        if (IsDead())
            Rise();

        m_iHP = m_iMaxHP;
        m_bIsDead = false;
        m_fRemainRevivalTime = 0;
        UpdateGaugeEXP();
        UpdateGaugeHP();
        ResetLevelUI();
    }

    public virtual void CheckMeleeBotRevival()
    {
        if (HostStage.OrNull() is not { } vStage || CurrentStageRow is not { } vRow)
            return;

        m_fMeleeBotRevivalTime += Time.Delta;
        if (m_fMeleeBotRevivalTime >= vRow.a_fRevivalRemainSec)
        {
            m_fMeleeBotRevivalTime = 0;
            vStage.MeleeBotRevival(m_lUnitID);
        }
    }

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

    public virtual void ResetWarped()
    {
        m_bIsWarped = true;
        AtEndOfFrame(m_vRestoreWarped);
    }

    public virtual void RestoreWarped() => m_bIsWarped = false;

    /// <summary>Runs the triggers of that type when the frame ends.</summary>
    public virtual void DoSpawnTRAP(KQ_TriggerType eType)
    {
        if (a_vSpawnGroup == null)
            return;

        m_vDueTRAPs.Add(eType);
        if (m_vDueTRAPs.Count == 1)
            AtEndOfFrame(m_vSpringTRAPs);
    }

    /// <summary>
    /// Runs those of its spawn group and then those of the level. A unit without a group raises none.
    /// </summary>
    public virtual void OnSpawnTRAP(KQ_TriggerType eType)
    {
        if (a_vSpawnGroup is not { } vGroup || HeldLevel.OrNull() is not { } vLevel)
            return;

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
        if (vAction?.a_vActionData.a_vParam is [(int)KQ_ActionUnitType.changeAI, ..])
            ChangeAI(vAction, vHost);
    }

    public virtual void ChangeAI(KQ_ActionUnit? vAction, KQ_OBJBase? vHost)
    {
        if (
            vAction?.a_vActionData.a_vParam is not [_, var iSetID, _, ..]
            || a_vUnitDB is not { } vDB
            || vDB.a_iAI == iSetID
        )
        {
            return;
        }

        if (KQ_UIBase.a_bCanUseNET)
        {
            m_iNextAI = iSetID;
            SendCC_UNIT(false, true);
        }
        else
        {
            vDB.ResetSKILLs(iSetID);
        }
    }

    /// <summary>Starts the figure afresh, as it was before it died.</summary>
    protected virtual void Rise()
    {
        Owner.SetActive(false);
        Owner.SetActive(true);
    }

    private void SpringTRAPs()
    {
        try
        {
            for (var i = 0; i < m_vDueTRAPs.Count; i++)
                OnSpawnTRAP(m_vDueTRAPs[i]);
        }
        finally
        {
            m_vDueTRAPs.Clear();
        }
    }

    private void ReportCharacterDeath()
    {
        Spectators.Cheer(CheerReason.Death);
        if (this is KQ_CharacterCtrl)
            m_fRemainRevivalTime = CurrentStageRow?.a_fRevivalRemainSec ?? RevivalWaitWithoutStage;

        if (HostStage.OrNull() is not { } vStage || !vStage.a_vMainChar.Exists())
            return;

        vStage.NotifyList(KQ_NotifyType.Update, m_lUnitID, 0, true);
        (vStage.Mode as OneOnOneMode)?.OnDeath(this);
    }
}
