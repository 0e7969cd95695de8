namespace Orvane.Game;

// Any object can count the triggers of a level script and be handed its actions.
public partial class KQ_OBJBase
{
    private KQ_TriggerCtrl? m_vTriggerCtrl;

    /// <summary>None until the first trigger has reached this object.</summary>
    public KQ_TriggerCtrl? a_vTriggerCtrl => m_vTriggerCtrl.OrNull();

    public virtual KQ_TriggerCtrl InitTriggerCtrl()
    {
        if (!m_vTriggerCtrl.Exists())
        {
            m_vTriggerCtrl = InitCtrl<KQ_TriggerCtrl>();
            m_vTriggerCtrl.a_vHost = this;
        }

        return m_vTriggerCtrl;
    }

    public virtual void OnTRIGGER(KQ_TriggerData? vData, KQ_OBJBase? vHost, int iTrap) =>
        InitTriggerCtrl().Invoke(vData, vHost, iTrap);

    /// <summary>False when the action may not run; an override performs its own kinds only after true.</summary>
    public virtual bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
    {
        if (vAction == null || !vHost.Exists() || !vAction.CanInvoke(vHost))
            return false;

        if (vAction is KQ_ActionReset vReset)
            OnACTION_RESET(vReset, vHost);

        return true;
    }

    public virtual void OnACTION_RESET(KQ_ActionReset? vAction, KQ_OBJBase? vHost)
    {
        if (!m_vTriggerCtrl.Exists())
            return;

        switch (vAction?.a_eResetType, vAction?.a_vActionData.a_vParam)
        {
            case (KQ_ActionResetType.trigger, [_]):
                m_vTriggerCtrl.ClearTrigger();
                break;
            case (KQ_ActionResetType.action, [_]):
                m_vTriggerCtrl.ClearAction();
                break;
            case (KQ_ActionResetType.trigger, [_, .. var vIDs]):
                Array.ForEach(vIDs, m_vTriggerCtrl.ResetTrigger);
                break;
            case (KQ_ActionResetType.action, [_, .. var vIDs]):
                Array.ForEach(vIDs, m_vTriggerCtrl.ResetAction);
                break;
        }
    }
}
