namespace Orvane.Game;

// The popup layer, and the registry of popups that hold play still.
public partial class KQ_UIBase
{
    protected KQ_ChannelWaitingCtrl? m_vChannelWaitingCTRL;

    private readonly Dictionary<int, KQ_PauseCtrl> m_dicPauseCtrl = [];

    public KQ_ChannelWaitingCtrl? a_vChannelWaitingCTRL
    {
        get => m_vChannelWaitingCTRL.OrNull();
        set => m_vChannelWaitingCTRL = value;
    }

    /// <summary>
    /// Units, skills and level scripts hold still while this is false. Clocks, timers and tweens go on.
    /// </summary>
    public static bool a_bCanPlay => a_vCurrentUI.OrNull()?.m_dicPauseCtrl.Count == 0;

    /// <summary>Whether anything is shown on the popup layer.</summary>
    public bool a_bShowsPopup
    {
        get
        {
            var vPopups = m_vPopupUIs.OrNull()?.Children;
            for (var i = 0; i < vPopups?.Count; i++)
            {
                if (vPopups[i].Active)
                    return true;
            }

            return false;
        }
    }

    /// <summary>Records it with the current screen, if it pauses that kind of screen.</summary>
    public static void AddPauseCtrl(KQ_PauseCtrl? vCtrl)
    {
        if (
            a_vCurrentUI.OrNull() is { } vScreen
            && vCtrl.Exists()
            && (a_bCanUseNET ? vCtrl.a_bPauseOnNetwork : vCtrl.a_bPauseOnSingle)
        )
        {
            vScreen.m_dicPauseCtrl[vCtrl.GetPauseID()] = vCtrl;
        }
    }

    public static void RemovePauseCtrl(KQ_PauseCtrl? vCtrl)
    {
        if (vCtrl.Exists())
            RemovePauseCtrl(vCtrl.GetPauseID());
    }

    public static void RemovePauseCtrl(int iPauseID) => a_vCurrentUI.OrNull()?.m_dicPauseCtrl.Remove(iPauseID);

    /// <summary>
    /// Makes the template at the path under the parent, or under the root widget. A missing one is an error.
    /// </summary>
    public virtual SceneObject? AddDynamicUI(string? strPath, SceneObject? vParent = null, string? strIndex = null)
    {
        var vOBJ = KQ_ResMGR.a_inst.Instantiate<SceneObject>(strPath);
        if (vOBJ.Exists())
            AddDynamicUI(vOBJ, vParent, strIndex);
        else if (!string.IsNullOrEmpty(strPath))
            Log.Error($"There is no template \"{strPath}\".");

        return vOBJ;
    }

    /// <summary>Makes one of <see cref="m_vDynamicUIs"/>.</summary>
    public virtual SceneObject? AddDynamicUI(int iTemplate, SceneObject? vParent = null, string? strIndex = null)
    {
        var vOBJ = m_vDynamicUIs.At(iTemplate).OrNull()?.Clone();
        if (vOBJ.Exists())
            AddDynamicUI(vOBJ, vParent, strIndex);

        return vOBJ;
    }

    /// <summary>Attaches the object with its local placement and registers it.</summary>
    public virtual void AddDynamicUI(SceneObject? vOBJ, SceneObject? vParent = null, string? strIndex = null)
    {
        if (vOBJ.Exists())
        {
            vOBJ.SetParent(vParent.OrNull() ?? m_vRootUI);
            RegUI(vOBJ, strIndex);
        }
    }

    /// <summary>Makes a popup and gives its controller. A popup without that controller is destroyed again.</summary>
    public T? AddPopup<T>(string strPath)
        where T : Component => AddItem<T>(strPath, m_vPopupUIs);

    /// <summary>The same under any parent, for the rows of a list.</summary>
    public T? AddItem<T>(string strPath, SceneObject? vParent)
        where T : Component
    {
        var vOBJ = AddDynamicUI(strPath, vParent);
        var vCtrl = vOBJ.OrNull()?.Get<T>();
        if (vOBJ.Exists() && !vCtrl.Exists())
        {
            Log.Error($"The template \"{strPath}\" has no {typeof(T).Name}.");
            DestroyUI(vOBJ);
        }

        return vCtrl;
    }

    public virtual void RegUI(SceneObject? vOBJ, string? strIndex = null) =>
        AddPauseCtrl(vOBJ.OrNull()?.Get<KQ_PauseCtrl>());

    public virtual void UnregUI(SceneObject? vOBJ) => RemovePauseCtrl(vOBJ.OrNull()?.Get<KQ_PauseCtrl>());

    /// <summary>The object stops pausing play at once and is gone at the end of the frame.</summary>
    public virtual void DestroyUI(SceneObject? vOBJ)
    {
        if (vOBJ.Exists())
        {
            UnregUI(vOBJ);
            vOBJ.Destroy();
        }
    }

    public virtual void CloseUI(SceneObject? vOBJ) => DestroyUI(vOBJ);

    public virtual KQ_ChannelWaitingCtrl? CreateWaitingPopup()
    {
        ClosePopup(ref m_vChannelWaitingCTRL);
        m_vChannelWaitingCTRL = AddPopup<KQ_ChannelWaitingCtrl>(KQ_Constant.m_strChannelWaitingPopupUI);
        return m_vChannelWaitingCTRL;
    }

    /// <summary>Destroys the popup, if it is open, and forgets it.</summary>
    protected void ClosePopup<T>(ref T? vCtrl)
        where T : Component
    {
        DestroyUI(vCtrl.OrNull()?.Owner);
        vCtrl = null;
    }

    /// <summary>Unlike <see cref="AddPopup"/>, this leaves an object that lacks the controller standing.</summary>
    private T? AddPopupUnchecked<T>(string strPath, SceneObject? vParent = null)
        where T : Component => AddDynamicUI(strPath, vParent.OrNull() ?? m_vPopupUIs).OrNull()?.Get<T>();
}
