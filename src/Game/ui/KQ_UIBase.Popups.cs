namespace Orvane.Game;

// Opening and closing popups and other objects, and the list of popups that pause the fight.
public partial class KQ_UIBase
{
    protected KQ_ChannelWaitingCtrl? m_vChannelWaitingCTRL;

    // The open popups that pause the fight, by KQ_PauseCtrl.GetPauseID.
    private readonly Dictionary<int, KQ_PauseCtrl> m_dicPauseCtrl = [];

    public KQ_ChannelWaitingCtrl? a_vChannelWaitingCTRL
    {
        get => m_vChannelWaitingCTRL.OrNull();
        set => m_vChannelWaitingCTRL = value;
    }

    /// <summary>
    /// False while a popup pauses the fight. Units, skills and level scripts stop then, but clocks, timers and
    /// animations of the interface go on.
    /// </summary>
    public static bool a_bCanPlay => a_vCurrentUI.OrNull()?.m_dicPauseCtrl.Count == 0;

    /// <summary>True if any popup is visible. A toast does not count, because it closes by itself.</summary>
    public bool a_bShowsPopup
    {
        get
        {
            var vPopups = m_vPopupUIs.OrNull()?.Children;
            var vToast = m_vToast.OrNull()?.Owner;
            for (var i = 0; i < vPopups?.Count; i++)
            {
                if (vPopups[i].Active && vPopups[i] != vToast)
                    return true;
            }

            return false;
        }
    }

    /// <summary>
    /// Pauses the fight until <see cref="RemovePauseCtrl(KQ_PauseCtrl?)"/>. Does nothing if the popup doesn't pause
    /// this kind of screen.
    /// </summary>
    public static void AddPauseCtrl(KQ_PauseCtrl? vCtrl)
    {
        var vScreen = a_vCurrentUI.OrNull();
        if (vScreen == null || !vCtrl.Exists())
            return;

        var bPauses = a_bCanUseNET ? vCtrl.a_bPauseOnNetwork : vCtrl.a_bPauseOnSingle;
        if (bPauses)
            vScreen.m_dicPauseCtrl[vCtrl.GetPauseID()] = vCtrl;
    }

    public static void RemovePauseCtrl(KQ_PauseCtrl? vCtrl)
    {
        if (vCtrl.Exists())
            RemovePauseCtrl(vCtrl.GetPauseID());
    }

    public static void RemovePauseCtrl(int iPauseID) => a_vCurrentUI.OrNull()?.m_dicPauseCtrl.Remove(iPauseID);

    /// <summary>Creates an object from the template with this path. A missing template is logged as an error.</summary>
    /// <param name="vParent">The new object's parent. Without it, the parent is the screen's root widget.</param>
    public virtual SceneObject? AddDynamicUI(string? strPath, SceneObject? vParent = null, string? strIndex = null)
    {
        var vCreated = KQ_ResMGR.a_inst.Instantiate<SceneObject>(strPath);
        if (vCreated.Exists())
            AddDynamicUI(vCreated, vParent, strIndex);
        else if (!string.IsNullOrEmpty(strPath))
            Log.Error($"There is no template \"{strPath}\".");

        return vCreated;
    }

    /// <summary>Creates an object from one of the templates in <see cref="m_vDynamicUIs"/>.</summary>
    public virtual SceneObject? AddDynamicUI(int iTemplate, SceneObject? vParent = null, string? strIndex = null)
    {
        var vCreated = m_vDynamicUIs.At(iTemplate).OrNull()?.Clone();
        if (vCreated.Exists())
            AddDynamicUI(vCreated, vParent, strIndex);

        return vCreated;
    }

    /// <summary>Adds an object to this screen, and pauses the fight if it is a popup that does so.</summary>
    public virtual void AddDynamicUI(SceneObject? vOBJ, SceneObject? vParent = null, string? strIndex = null)
    {
        if (vOBJ.Exists())
        {
            vOBJ.SetParent(vParent.OrNull() ?? m_vRootUI);
            RegUI(vOBJ, strIndex);
        }
    }

    /// <summary>
    /// Opens a popup and returns its controller. If the template has no such controller, logs an error and returns
    /// null.
    /// </summary>
    public T? AddPopup<T>(string strPath)
        where T : Component => AddItem<T>(strPath, m_vPopupUIs);

    /// <summary>
    /// Creates an object under any parent, such as a row of a list, and returns its controller. If the template has no
    /// such controller, logs an error and returns null.
    /// </summary>
    public T? AddItem<T>(string strPath, SceneObject? vParent)
        where T : Component
    {
        var vItem = AddDynamicUI(strPath, vParent);
        var vCtrl = vItem.OrNull()?.Get<T>();
        if (vItem.Exists() && !vCtrl.Exists())
        {
            Log.Error($"The template \"{strPath}\" has no {typeof(T).Name}.");
            DestroyUI(vItem);
        }

        return vCtrl;
    }

    public virtual void RegUI(SceneObject? vOBJ, string? strIndex = null) =>
        AddPauseCtrl(vOBJ.OrNull()?.Get<KQ_PauseCtrl>());

    public virtual void UnregUI(SceneObject? vOBJ) => RemovePauseCtrl(vOBJ.OrNull()?.Get<KQ_PauseCtrl>());

    /// <summary>
    /// Closes a popup, or destroys any other object of the screen. A paused fight goes on at once. The object exists
    /// until the end of the frame.
    /// </summary>
    public virtual void DestroyUI(SceneObject? vOBJ)
    {
        if (vOBJ.Exists())
        {
            UnregUI(vOBJ);
            vOBJ.Destroy();
        }
    }

    public virtual void CloseUI(SceneObject? vOBJ) => DestroyUI(vOBJ);

    /// <summary>Opens the popup with a countdown. Replaces an earlier one.</summary>
    public virtual KQ_ChannelWaitingCtrl? CreateWaitingPopup()
    {
        ClosePopup(ref m_vChannelWaitingCTRL);
        m_vChannelWaitingCTRL = AddPopup<KQ_ChannelWaitingCtrl>(KQ_Constant.m_strChannelWaitingPopupUI);
        return m_vChannelWaitingCTRL;
    }

    /// <summary>Closes the popup, if it is open, and sets the field to null.</summary>
    protected void ClosePopup<T>(ref T? vCtrl)
        where T : Component
    {
        DestroyUI(vCtrl.OrNull()?.Owner);
        vCtrl = null;
    }

    /// <summary>
    /// Opens a popup like <see cref="AddPopup"/>. If the template has no such controller, the popup stays open, and
    /// this returns null without an error.
    /// </summary>
    private T? AddPopupUnchecked<T>(string strPath, SceneObject? vParent = null)
        where T : Component => AddDynamicUI(strPath, vParent.OrNull() ?? m_vPopupUIs).OrNull()?.Get<T>();
}
