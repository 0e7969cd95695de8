namespace Orvane.Game;

/// <summary>An action row that a trigger has started. While it lives, that trigger does not start it again.</summary>
public partial class KQ_ActionBase(KQ_ActionData vActionData, KQ_TriggerCtrl? vTriggerCtrl) : KQ_NetOBJ
{
    private float m_fResetTimer = vActionData.a_fResetDelay;
    private float m_fLoopTimer = vActionData.a_fLoopDelay;

    // In a room an action runs when its record comes back, so that it runs once on every client.
    private bool m_bPause;

    // While the room is away the record can't leave, and without another try the level could never be finished.
    private bool m_bUnsent;
    private KQ_OBJBase? m_vUnsentHost;
    private int m_iTracesAtStart;

    protected bool a_bPause => m_bPause;

    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.Action;

    public KQ_ActionData a_vActionData => vActionData;

    /// <summary>The seed with which all clients make this run's random choices.</summary>
    public int a_iSEED { get; private set; }

    /// <summary>Grows when the room tells of something that only a run of it can have caused.</summary>
    protected virtual int Traces => 0;

    /// <summary>
    /// The room has it started, and has heard nothing of what it does: whoever was to perform it has left.
    /// </summary>
    public virtual bool IsOrphaned => false;

    protected static KQ_PlayUI? Stage => KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting.OrNull()?.a_vHostUI;

    /// <summary>Its parameters; empty for a row without any.</summary>
    public ReadOnlySpan<int> a_vParam => vActionData.a_vParam;

    /// <summary>Every client runs it by itself, so that it is neither sent nor taken from a room.</summary>
    public static bool IsPrivate(KQ_ActionData vData) =>
        vData.a_eType is KQ_ActionType.exit or KQ_ActionType.local_cutscene;

    /// <summary>None for an unknown kind.</summary>
    public static KQ_ActionBase? CreateAction(KQ_ActionData? vData, KQ_TriggerCtrl? vCtrl) =>
        vData?.a_eType switch
        {
            KQ_ActionType.reset => new KQ_ActionReset(vData, vCtrl),
            KQ_ActionType.damagerate => new KQ_ActionDamageRate(vData, vCtrl),
            KQ_ActionType.exit => new KQ_ActionExit(vData, vCtrl),
            KQ_ActionType.unit => new KQ_ActionUnit(vData, vCtrl),
            KQ_ActionType.ui => new KQ_ActionUI(vData, vCtrl),
            KQ_ActionType.tutorial => new KQ_ActionTutorial(vData, vCtrl),
            KQ_ActionType.cutscene => new KQ_ActionCutscene(vData, vCtrl),
            KQ_ActionType.local_cutscene => new KQ_ActionLocalCutscene(vData, vCtrl),

            // These do nothing themselves: their timers and the triggers that listen to them chain a script.
            KQ_ActionType.none
            or KQ_ActionType.timer
            or KQ_ActionType.step
            or KQ_ActionType.camera
            or KQ_ActionType.sound => new KQ_ActionBase(vData, vCtrl),
            _ => null,
        };

    public virtual void ResetTIMERs()
    {
        m_fResetTimer = vActionData.a_fResetDelay;
        m_fLoopTimer = vActionData.a_fLoopDelay;
        m_bPause = false;
        m_bUnsent = false;
    }

    public virtual bool CanInvoke(KQ_OBJBase? vHost) => !m_bPause && Stage.Exists() && !KQ_UIBase.a_bLockAction;

    public virtual void Invoke(KQ_OBJBase? vHost)
    {
        if (!CanInvoke(vHost))
            return;

        vHost = vHost.OrNull() ?? Stage;
        if (vTriggerCtrl.Exists() && KQ_UIBase.a_bCanUseNET && !IsPrivate(vActionData))
        {
            m_bPause = true;
            m_iTracesAtStart = Traces;
            m_fLoopTimer = vActionData.a_fLoopDelay;
            Send(vHost);
        }
        else
        {
            DoAction(vHost);
        }
    }

    /// <summary>Hands itself to the host if the row is local, else to the stage.</summary>
    public virtual void DoAction(KQ_OBJBase? vHost)
    {
        if (vHost.Exists())
        {
            m_bPause = false;
            m_bUnsent = false;
            (vActionData.a_bIsLocalAction ? vHost : Stage).OrNull()?.OnACTION(this, vHost);
            m_fLoopTimer = vActionData.a_fLoopDelay;
            KQ_GameMGR.a_inst.DoTRIGGER(vActionData.GetTriggers(KQ_TriggerType.action), vHost, vActionData.a_iID);
        }
    }

    /// <summary>One frame of its timers; true when it has ended.</summary>
    public virtual bool UpdateAction(KQ_OBJBase? vHost)
    {
        // A record that was on its way when the connection broke never comes back. It is sent again, unless the others
        // have run it.
        if (m_bPause && KQ_UIBase.a_bCanUseNET && Stage.OrNull()?.IsInRoom != true)
            m_bUnsent = true;
        else if (m_bUnsent && Traces > m_iTracesAtStart)
            ResetTIMERs();
        else if (m_bUnsent)
            Send(m_vUnsentHost.OrNull() ?? Stage);

        if (m_bPause || !KQ_UIBase.a_bCanPlay || Stage is { a_bAwaitsFirstSteps: true })
            return false;

        var fDelta = KQ_TimeMGR.a_inst.a_fDelta;
        if (vActionData.a_bAutoReset && (m_fResetTimer -= fDelta) <= 0)
            return true;

        if (!vActionData.a_bAutoLoop || !CanInvoke(vHost))
            m_fLoopTimer = vActionData.a_fLoopDelay;
        else if ((m_fLoopTimer -= fDelta) <= 0)
            Invoke(vHost);

        return false;
    }

    public virtual CC_ACTION ToCC_ACTION(KQ_OBJBase? vHost, bool bDeleted) =>
        bDeleted
            ? new() { m_bDeleted = true }
            : new()
            {
                m_btNetHostTYPE = (byte)(vHost.OrNull()?.a_eNetHostTYPE ?? KQ_NetOBJType.None),
                m_lNetHostID = vHost.OrNull()?.a_lNetHostID ?? 0,
                m_iSEED = KQ_Util.Random(),
            };

    /// <param name="bRun">False for an action that ran before this client came.</param>
    public virtual void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, bool bRun)
    {
        a_iSEED = vRecord.m_iSEED;

        // The monster whose death started it may be gone by now, and the level must go on all the same.
        if (bRun)
            DoAction(vHost.OrNull() ?? (vActionData.a_bIsLocalAction ? null : Stage));
        else if (!m_bUnsent)
            ResetTIMERs();
    }

    private void Send(KQ_OBJBase? vHost)
    {
        m_vUnsentHost = vHost;
        m_bUnsent = vTriggerCtrl.OrNull()?.SendCC_ACTION(this, vHost, bDeleted: false) == false;
    }
}
