namespace Orvane.Game;

/// <summary>An action row that a trigger has started. While it lives, that trigger does not start it again.</summary>
public partial class KQ_ActionBase(KQ_ActionData vActionData, KQ_TriggerCtrl? vTriggerCtrl) : KQ_NetOBJ
{
    private float m_fResetTimer = vActionData.a_fResetDelay;
    private float m_fLoopTimer = vActionData.a_fLoopDelay;

    // In a room an action runs when its record comes back, so that it runs once on every client.
    private bool m_bPause;

    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.Action;

    public KQ_ActionData a_vActionData => vActionData;

    /// <summary>The seed with which all clients make this run's random choices.</summary>
    public int a_iSEED { get; private set; }

    private static KQ_PlayUI? Stage => KQ_SingletonOBJ<KQ_GameMGR>.a_vHeld.OrNone()?.a_vHostUI;

    public static KQ_ActionBase CreateAction(KQ_ActionData vData, KQ_TriggerCtrl? vCtrl) =>
        vData.a_eType == KQ_ActionType.reset ? new KQ_ActionReset(vData, vCtrl) : new KQ_ActionBase(vData, vCtrl);

    public virtual void ResetTIMERs()
    {
        m_fResetTimer = vActionData.a_fResetDelay;
        m_fLoopTimer = vActionData.a_fLoopDelay;
        m_bPause = false;
    }

    public virtual bool CanInvoke(KQ_OBJBase? vHost) => !m_bPause && Stage.Exists() && !KQ_UIBase.a_bLockAction;

    public virtual void Invoke(KQ_OBJBase? vHost)
    {
        if (!CanInvoke(vHost))
            return;

        vHost = vHost.OrNone() ?? Stage;
        if (vTriggerCtrl.Exists() && KQ_UIBase.a_bCanUseNET)
        {
            vTriggerCtrl.SendCC_ACTION(this, vHost, bDeleted: false);
            m_bPause = true;
        }
        else
            DoAction(vHost);
    }

    /// <summary>Hands itself to the host if the row is local, else to the stage.</summary>
    public virtual void DoAction(KQ_OBJBase? vHost)
    {
        if (vHost.Exists())
        {
            m_bPause = false;
            (vActionData.a_bIsLocalAction ? vHost : Stage).OrNone()?.OnACTION(this, vHost);
            m_fLoopTimer = vActionData.a_fLoopDelay;
        }
    }

    /// <summary>One frame of its timers; true when it has ended.</summary>
    public virtual bool UpdateAction(KQ_OBJBase? vHost)
    {
        if (m_bPause || !KQ_UIBase.a_bCanPlay)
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

    public virtual CC_ACTION ToCC_ACTION(KQ_OBJBase? vHost, bool bDeleted) => bDeleted ? new() { m_bDeleted = true } : new()
    {
        m_btNetHostTYPE = (byte)(vHost.OrNone()?.a_eNetHostTYPE ?? KQ_NetOBJType.None),
        m_lNetHostID = vHost.OrNone()?.a_lNetHostID ?? 0,
        m_iSEED = KQ_Util.Random(),
    };

    /// <param name="bRun">False for an action that ran before this client came.</param>
    public virtual void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, bool bRun)
    {
        a_iSEED = vRecord.m_iSEED;
        if (bRun)
            DoAction(vHost);
        else
            ResetTIMERs();
    }
}
