namespace Orvane.Game;

/// <summary>Plays a cutscene, which is a sequence from a template. Can pause the game meanwhile.</summary>
public class KQ_CutsceneCtrl : KQ_PauseCtrl
{
    /// <summary>Object to which the cutscene is attached while it plays.</summary>
    public enum PARENT_TYPE
    {
        None,
        MainCamera,
        MainChar,
        Unit,
        Root3D,
        Object,
    }

    /// <summary>Kind of the parent. If it does not exist, this component's object is the parent.</summary>
    public PARENT_TYPE m_eParentType;

    /// <summary>Called when a cutscene starts.</summary>
    public Callback?[]? m_vOnExecute;

    /// <summary>Called when a cutscene has ended or was skipped. Not called if another one has replaced it.</summary>
    public Callback?[]? m_vOnFinish;

    /// <summary>Called when this component is created.</summary>
    public Callback?[]? m_vOnAwake;

    /// <summary>Template of the cutscene, with a <c>Sequencer</c> on its root.</summary>
    public SceneObject? m_vCutsceneOBJ;

    /// <summary>Template of the popup that <see cref="OpenPopup"/> shows over the cutscene.</summary>
    public SceneObject? m_vPopupOBJ;

    /// <summary>Parent if the type is Object.</summary>
    public SceneObject? m_vParentOBJ;

    /// <summary>Registry id of the parent if the type is Unit.</summary>
    public int m_iParentUnitID;

    /// <summary>True if animations may start cutscenes.</summary>
    public bool m_bUseAnimEvent;

    private KQ_CutscenePopupCtrl? m_vPopupCtrl;
    private Sequencer? m_vCutscene;

    // True while a cutscene is stopped without a call of m_vOnFinish.
    private bool m_bBeginEXEC;

    public bool a_bPlaying => m_vCutscene.Exists();

    private SceneObject? NamedParent =>
        m_eParentType switch
        {
            PARENT_TYPE.MainCamera => KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull()?.Owner,
            PARENT_TYPE.MainChar => (KQ_UIBase.a_vCurrentUI as KQ_UIBaseMMO).OrNull()?.a_vMainChar.OrNull()?.Owner,
            PARENT_TYPE.Unit => KQ_UIBaseEx
                .a_vCurrent3D.OrNull()
                ?.FindUnit<KQ_UnitBase>(m_iParentUnitID)
                .OrNull()
                ?.Owner,
            PARENT_TYPE.Root3D => KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vRoot3D,
            PARENT_TYPE.Object => m_vParentOBJ,
            _ => null,
        };

    /// <summary>Plays the cutscene from its start, in place of one that is still playing.</summary>
    public virtual void Execute()
    {
        StopSilently();
        Instantiate();
        if (m_vCutscene.OrNull() is not { } vCutscene)
            return;

        ExecDelegates(m_vOnExecute);
        KQ_UIBase.AddPauseCtrl(this);
        vCutscene.Play();
    }

    /// <summary>Called by events of animations: plays another cutscene, if animations may start one.</summary>
    public virtual void ExecCutscene(SceneObject? vTemplate)
    {
        if (m_bUseAnimEvent)
        {
            m_vCutsceneOBJ = vTemplate;
            Execute();
        }
    }

    public virtual void ResetUseAnimEvent(bool bUse) => m_bUseAnimEvent = bUse;

    /// <summary>Stops the cutscene at its current point, as if it had ended.</summary>
    public virtual void ReleaseCutscene() => m_vCutscene.OrNull()?.Stop();

    /// <summary>
    /// Creates the cutscene, unless it is switched off for online stages, or for offline ones.
    /// </summary>
    public virtual void Instantiate()
    {
        var isInUse = KQ_UIBase.a_bCanUseNET ? m_bUseOnNetwork : m_bUseOnSingle;
        if (!m_vCutsceneOBJ.Exists() || !isInUse)
            return;

        var vCutscene = m_vCutsceneOBJ.Clone(NamedParent.OrNull() ?? Owner);
        vCutscene.SetActive(true);
        m_vCutscene = vCutscene.Get<Sequencer>();
        if (m_vCutscene.Exists())
            m_vCutscene.OnEnd.Add(new Callback(this, nameof(OnFinish)));
        else
            vCutscene.Destroy();
    }

    /// <summary>Called when the cutscene has ended or was stopped. Removes it, and lets play continue.</summary>
    public virtual void OnFinish()
    {
        m_vCutscene.OrNull()?.Owner.Destroy();
        m_vCutscene = null;
        KQ_UIBase.RemovePauseCtrl(this);

        // If the cutscene ends because its scene is closed, nothing must follow.
        if (!m_bBeginEXEC && !Owner.IsPendingDestroy)
            ExecDelegates(m_vOnFinish);
    }

    /// <summary>Opens the popup with the boss's name and the skip button over the cutscene.</summary>
    public virtual void OpenPopup()
    {
        if (!m_vPopupOBJ.Exists() || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        var vPopup = m_vPopupOBJ.Clone();
        m_vPopupCtrl = vPopup.Get<KQ_CutscenePopupCtrl>();
        if (m_vPopupCtrl.Exists())
        {
            vScreen.AddDynamicUI(vPopup, vScreen.a_vPopupUIs);
            m_vPopupCtrl.ResetCutsceneCtrl(this);
        }
        else
        {
            vPopup.Destroy();
        }
    }

    public virtual void ClosePopup() => KQ_UIBaseEx.a_vCurrent3D.OrNull()?.CloseUI(m_vPopupCtrl.OrNull()?.Owner);

    protected override void OnCreate()
    {
        base.OnCreate();
        ExecDelegates(m_vOnAwake);
    }

    protected override void OnDestroyed()
    {
        StopSilently();
        base.OnDestroyed();
    }

    /// <summary>Stops the cutscene without calling m_vOnFinish.</summary>
    private void StopSilently()
    {
        m_bBeginEXEC = true;
        ReleaseCutscene();
        m_bBeginEXEC = false;
    }
}
