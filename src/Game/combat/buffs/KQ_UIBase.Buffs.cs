namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_BuffItemsCtrl? m_vBuffRoot;
    protected KQ_ChallengeLevelPopupCtrl? m_vChallengeLevelPopupCtrl;

    /// <summary>Row of buff icons. Null on screens without one.</summary>
    public KQ_BuffItemsCtrl? a_vBuffRoot => m_vBuffRoot.OrNull();

    public KQ_ChallengeLevelPopupCtrl? a_vChallengeLevelPopupCtrl => m_vChallengeLevelPopupCtrl.OrNull();

    /// <summary>Adds the row of buff icons to an object of the screen.</summary>
    public void CreateBuffRoot(SceneObject? vParent)
    {
        if (!vParent.Exists())
            return;

        m_vBuffRoot = AddPopupUnchecked<KQ_BuffItemsCtrl>(KQ_Constant.m_strBuffItemsUI, vParent);
        m_vBuffRoot.OrNull()?.Init();
    }

    /// <summary>Opens the popup of the level challenge again, or for the first time.</summary>
    public KQ_ChallengeLevelPopupCtrl? CreateChallengeLevelPopup()
    {
        ClosePopup(ref m_vChallengeLevelPopupCtrl);
        m_vChallengeLevelPopupCtrl = AddPopup<KQ_ChallengeLevelPopupCtrl>(KQ_Constant.m_strChallengeLevelPopupUI);
        return m_vChallengeLevelPopupCtrl;
    }
}
