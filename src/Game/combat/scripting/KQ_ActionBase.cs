namespace Orvane.Game;

/// <summary>Active action of a level script. As long as it is active, its trigger doesn't start it again.</summary>
/// <remarks>
/// In a room, an action is first sent to the service. It runs on every client, also on this one, when its record comes
/// back. So it runs once for everybody, even if several clients send it.
/// </remarks>
public partial class KQ_ActionBase(KQ_ActionData vActionData, KQ_TriggerCtrl? vTriggerCtrl) : KQ_NetOBJ
{
    private float m_fResetTimer = vActionData.a_fResetDelay;
    private float m_fLoopTimer = vActionData.a_fLoopDelay;
    private bool m_bPause;

    /// <summary>
    /// True if the record could not be sent, or was lost with the connection. The action sends it again, because
    /// without it nobody could finish the level.
    /// </summary>
    private bool m_bUnsent;

    private KQ_OBJBase? m_vUnsentHost;
    private int m_iResultCountAtStart;

    /// <summary>True while the action waits for its record to come back from the room.</summary>
    protected bool a_bPause => m_bPause;

    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.Action;

    public KQ_ActionData a_vActionData => vActionData;

    /// <summary>Seed of the action's random numbers. All clients in a room use the same.</summary>
    public int a_iSEED { get; private set; }

    /// <summary>
    /// Number of results of this action that the room has reported, such as spawned units. If it has grown, the action
    /// has run, even if its record never arrived here.
    /// </summary>
    protected virtual int ResultCount => 0;

    /// <summary>
    /// True if the action has started, but nobody has carried it out, because the responsible client has left the room.
    /// </summary>
    public virtual bool IsOrphaned => false;

    protected static KQ_PlayUI? Stage => KQ_SingletonOBJ<KQ_GameMGR>.a_vExisting.OrNull()?.a_vHostUI;

    /// <summary>Parameters from the table row. Empty if there are none.</summary>
    public ReadOnlySpan<int> a_vParam => vActionData.a_vParam;

    /// <summary>Returns true for actions that each client runs by itself, without the room.</summary>
    public static bool IsPrivate(KQ_ActionData vData) =>
        vData.a_eType is KQ_ActionType.exit or KQ_ActionType.local_cutscene;

    /// <summary>Creates the action of a table row, or returns null if its type is unknown.</summary>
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

            // These only start other triggers, immediately or after a delay.
            KQ_ActionType.none
            or KQ_ActionType.timer
            or KQ_ActionType.step
            or KQ_ActionType.camera
            or KQ_ActionType.sound => new KQ_ActionBase(vData, vCtrl),
            _ => null,
        };

    /// <summary>Restarts the timers, and no longer waits for a record from the room.</summary>
    public virtual void ResetTIMERs()
    {
        m_fResetTimer = vActionData.a_fResetDelay;
        m_fLoopTimer = vActionData.a_fLoopDelay;
        m_bPause = false;
        m_bUnsent = false;
    }

    public virtual bool CanInvoke(KQ_OBJBase? vHost) => !m_bPause && Stage.Exists() && !KQ_UIBase.a_bLockAction;

    /// <summary>Starts the action if it is possible now: sends it to the room, or runs it immediately.</summary>
    /// <param name="vHost">Unit that has completed the trigger. Null means the stage.</param>
    public virtual void Invoke(KQ_OBJBase? vHost)
    {
        if (!CanInvoke(vHost))
            return;

        vHost = vHost.OrNull() ?? Stage;
        var isShared = vTriggerCtrl.Exists() && KQ_UIBase.a_bCanUseNET && !IsPrivate(vActionData);
        if (!isShared)
        {
            DoAction(vHost);
            return;
        }

        // The action runs on all clients, also on this one, when its record comes back from the room. Until then, it
        // waits, and so does its next repetition.
        m_bPause = true;
        m_fLoopTimer = vActionData.a_fLoopDelay;

        // If the record is lost, a higher number will show that the other clients have run the action.
        m_iResultCountAtStart = ResultCount;
        SendToRoom(vHost);
    }

    /// <summary>
    /// Runs the action, and then the triggers that count this action. The stage carries it out. If the table row says
    /// that the action is local, the host does.
    /// </summary>
    public virtual void DoAction(KQ_OBJBase? vHost)
    {
        if (!vHost.Exists())
            return;

        m_bPause = false;
        m_bUnsent = false;
        var vPerformer = vActionData.a_bIsLocalAction ? vHost : Stage;
        vPerformer.OrNull()?.OnACTION(this, vHost);
        m_fLoopTimer = vActionData.a_fLoopDelay;
        KQ_GameMGR.a_inst.DoTRIGGER(vActionData.GetTriggers(KQ_TriggerType.action), vHost, vActionData.a_iID);
    }

    /// <summary>
    /// Updates the timers of the action, and runs it again if it repeats itself. Returns true when the action has
    /// ended. Runs in every frame.
    /// </summary>
    public virtual bool UpdateAction(KQ_OBJBase? vHost)
    {
        RecoverLostRecord();

        // m_bPause is true while the action waits for its record from the room.
        if (m_bPause || !KQ_UIBase.a_bCanPlay)
            return false;

        var hasEnded = CountDownToEnd();
        if (!hasEnded)
            RepeatWhenDue(vHost);

        return hasEnded;
    }

    /// <summary>
    /// Returns true when the time of the action has run out. Its trigger can then start it again. Most actions have no
    /// such time.
    /// </summary>
    private bool CountDownToEnd()
    {
        if (!vActionData.a_bAutoReset)
            return false;

        m_fResetTimer -= KQ_TimeMGR.a_inst.a_fDelta;
        return m_fResetTimer <= 0;
    }

    /// <summary>Runs some actions again at regular intervals, as long as they are possible.</summary>
    private void RepeatWhenDue(KQ_OBJBase? vHost)
    {
        if (!vActionData.a_bAutoLoop || !CanInvoke(vHost))
        {
            m_fLoopTimer = vActionData.a_fLoopDelay;
            return;
        }

        m_fLoopTimer -= KQ_TimeMGR.a_inst.a_fDelta;
        if (m_fLoopTimer <= 0)
            Invoke(vHost);
    }

    /// <summary>Creates the record with which this action is started, or removed, on all clients.</summary>
    public virtual CC_ACTION ToCC_ACTION(KQ_OBJBase? vHost, bool bDeleted)
    {
        if (bDeleted)
            return new() { m_bDeleted = true };

        return new()
        {
            m_btNetHostTYPE = (byte)(vHost.OrNull()?.a_eNetHostTYPE ?? KQ_NetOBJType.None),
            m_lNetHostID = vHost.OrNull()?.a_lNetHostID ?? 0,
            m_iSEED = KQ_Util.Random(),
        };
    }

    /// <summary>
    /// Called when the room sends this action to all clients, which then run it. A client that enters later gets the
    /// same record, but only notes that the action has started.
    /// </summary>
    /// <param name="bRun">False if the action ran before this client entered the room.</param>
    public virtual void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, bool bRun)
    {
        a_iSEED = vRecord.m_iSEED;
        if (!bRun)
        {
            NoteAsStarted();
            return;
        }

        // The host may be a monster that has died since. Only local actions need it. For all others, the stage takes
        // its place, so that the level goes on.
        var vSubstitute = vActionData.a_bIsLocalAction ? null : Stage;
        DoAction(vHost.OrNull() ?? vSubstitute);
    }

    private void NoteAsStarted()
    {
        // If this client's own record was lost, it must still be sent again. The reset would cancel that.
        if (!m_bUnsent)
            ResetTIMERs();
    }

    /// <summary>
    /// Sends the record again after the connection was lost, unless the results show that the other clients have run
    /// the action.
    /// </summary>
    private void RecoverLostRecord()
    {
        var isDisconnected = KQ_UIBase.a_bCanUseNET && Stage.OrNull()?.IsInRoom != true;
        if (m_bPause && isDisconnected)
            m_bUnsent = true;
        else if (m_bUnsent && ResultCount > m_iResultCountAtStart)
            ResetTIMERs();
        else if (m_bUnsent)
            SendToRoom(m_vUnsentHost.OrNull() ?? Stage);
    }

    private void SendToRoom(KQ_OBJBase? vHost)
    {
        m_vUnsentHost = vHost;
        m_bUnsent = vTriggerCtrl.OrNull()?.SendCC_ACTION(this, vHost, bDeleted: false) == false;
    }
}
