namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_BuffItemsCtrl? m_vBuffRoot;
    protected KQ_ChallengeLevelPopupCtrl? m_vChallengeLevelPopupCtrl;

    public KQ_BuffItemsCtrl? a_vBuffRoot => m_vBuffRoot.OrNull();

    public KQ_ChallengeLevelPopupCtrl? a_vChallengeLevelPopupCtrl => m_vChallengeLevelPopupCtrl.OrNull();

    public void CreateBuffRoot(SceneObject? vParent)
    {
        if (vParent.Exists())
        {
            m_vBuffRoot = AddPopupUnchecked<KQ_BuffItemsCtrl>(KQ_Constant.m_strBuffItemsUI, vParent);
            m_vBuffRoot.OrNull()?.Init();
        }
    }

    public KQ_ChallengeLevelPopupCtrl? CreateChallengeLevelPopup()
    {
        ClosePopup(ref m_vChallengeLevelPopupCtrl);
        m_vChallengeLevelPopupCtrl = AddPopup<KQ_ChallengeLevelPopupCtrl>(KQ_Constant.m_strChallengeLevelPopupUI);
        return m_vChallengeLevelPopupCtrl;
    }
}
