namespace Orvane.Game;

/// <summary>Plays a sequence from a template, and can hold play while it runs.</summary>
public class KQ_CutsceneCtrl : KQ_PauseCtrl
{
    public enum PARENT_TYPE
    {
        None,
        MainCamera,
        MainChar,
        Unit,
        Root3D,
        Object,
    }

    /// <summary>Where the sequence is attached; where there is no such thing, to this object.</summary>
    public PARENT_TYPE m_eParentType;

    /// <summary>Run when a sequence starts.</summary>
    public Callback?[]? m_vOnExecute;

    /// <summary>Run when a sequence has run out or was skipped, but not when the next one cuts it short.</summary>
    public Callback?[]? m_vOnFinish;

    /// <summary>Run when the controller is created.</summary>
    public Callback?[]? m_vOnAwake;

    /// <summary>The template of the sequence, with a <c>Sequencer</c> on its root.</summary>
    public SceneObject? m_vCutsceneOBJ;

    /// <summary>The template that <see cref="OpenPopup"/> shows.</summary>
    public SceneObject? m_vPopupOBJ;

    /// <summary>The parent for the type Object.</summary>
    public SceneObject? m_vParentOBJ;

    /// <summary>The parent's registry id for the type Unit.</summary>
    public int m_iParentUnitID;

    /// <summary>Clip events may start sequences.</summary>
    public bool m_bUseAnimEvent;

    private KQ_CutscenePopupCtrl? m_vPopupCtrl;
    private Sequencer? m_vCutscene;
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

    /// <summary>For clip events.</summary>
    public virtual void ExecCutscene(SceneObject? vTemplate)
    {
        if (m_bUseAnimEvent)
        {
            m_vCutsceneOBJ = vTemplate;
            Execute();
        }
    }

    public virtual void ResetUseAnimEvent(bool bUse) => m_bUseAnimEvent = bUse;

    public virtual void ReleaseCutscene() => m_vCutscene.OrNull()?.Stop();

    public virtual void Instantiate()
    {
        if (!m_vCutsceneOBJ.Exists() || !(KQ_UIBase.a_bCanUseNET ? m_bUseOnNetwork : m_bUseOnSingle))
            return;

        var vOBJ = m_vCutsceneOBJ.Clone(NamedParent.OrNull() ?? Owner);
        vOBJ.SetActive(true);
        m_vCutscene = vOBJ.Get<Sequencer>();
        if (m_vCutscene.Exists())
            m_vCutscene.OnEnd.Add(new Callback(this, nameof(OnFinish)));
        else
            vOBJ.Destroy();
    }

    public virtual void OnFinish()
    {
        m_vCutscene.OrNull()?.Owner.Destroy();
        m_vCutscene = null;
        KQ_UIBase.RemovePauseCtrl(this);

        // A sequence also ends when its scene goes, and then nothing is to follow it.
        if (!m_bBeginEXEC && !Owner.IsPendingDestroy)
            ExecDelegates(m_vOnFinish);
    }

    public virtual void OpenPopup()
    {
        if (!m_vPopupOBJ.Exists() || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        var vOBJ = m_vPopupOBJ.Clone();
        m_vPopupCtrl = vOBJ.Get<KQ_CutscenePopupCtrl>();
        if (m_vPopupCtrl.Exists())
        {
            vScreen.AddDynamicUI(vOBJ, vScreen.a_vPopupUIs);
            m_vPopupCtrl.ResetCutsceneCtrl(this);
        }
        else
        {
            vOBJ.Destroy();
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

    private void StopSilently()
    {
        m_bBeginEXEC = true;
        ReleaseCutscene();
        m_bBeginEXEC = false;
    }
}
