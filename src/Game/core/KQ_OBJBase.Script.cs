namespace Orvane.Game;

// Level scripts: triggers are counted on the object that they reach, and their actions run on an object.
public partial class KQ_OBJBase
{
    private KQ_TriggerCtrl? m_vTriggerCtrl;

    /// <summary>Counts the triggers that have reached this object. Null before the first one.</summary>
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

    /// <summary>
    /// Runs an action of the level script on this object. Returns false if the action cannot run now. Overrides call
    /// the base first, and run their own actions only if it returns true.
    /// </summary>
    public virtual bool OnACTION(KQ_ActionBase? vAction, KQ_OBJBase? vHost)
    {
        if (vAction == null || !vHost.Exists() || !vAction.CanInvoke(vHost))
            return false;

        if (vAction is KQ_ActionReset vReset)
            OnACTION_RESET(vReset, vHost);

        return true;
    }

    /// <summary>
    /// Resets triggers or actions, so that they can run again: all of them, or only those whose ids the action lists.
    /// </summary>
    public virtual void OnACTION_RESET(KQ_ActionReset? vAction, KQ_OBJBase? vHost)
    {
        if (!m_vTriggerCtrl.Exists() || vAction == null)
            return;

        // The first parameter is the reset type. The ids follow after it.
        if (vAction.a_vActionData.a_vParam is not [_, .. var vIDs])
            return;

        var bResetAll = vIDs.Length == 0;
        if (vAction.a_eResetType == KQ_ActionResetType.trigger)
        {
            if (bResetAll)
                m_vTriggerCtrl.ClearTrigger();
            else
                Array.ForEach(vIDs, m_vTriggerCtrl.ResetTrigger);
        }
        else if (vAction.a_eResetType == KQ_ActionResetType.action)
        {
            if (bResetAll)
                m_vTriggerCtrl.ClearAction();
            else
                Array.ForEach(vIDs, m_vTriggerCtrl.ResetAction);
        }
    }
}
