namespace Orvane.Game;

// Popups that explain a reward, show how a value has changed, or list where the player can get a resource.
public partial class KQ_UIBase
{
    protected readonly KQ_DirectValueData m_vDirectValueData = new();
    protected KQ_RewardPopupCtrl? m_vRewardInfoCTRL;
    protected KQ_DirectValueCtrl? m_vDirectValueCtrl;
    protected KQ_LinkResourcePopupCtrl? m_vLinkResourcePopupCtrl;

    /// <summary>
    /// The values that <see cref="AddDirectValueCtrl"/> shows. Features set the old value before a change and the new
    /// value after it.
    /// </summary>
    public KQ_DirectValueData a_vDirectValueData => m_vDirectValueData;

    public KQ_RewardPopupCtrl? a_vRewardInfoCTRL => m_vRewardInfoCTRL;

    public KQ_DirectValueCtrl? a_vDirectValueCtrl
    {
        get => m_vDirectValueCtrl;
        set => m_vDirectValueCtrl = value;
    }

    public KQ_LinkResourcePopupCtrl? a_vLinkResourcePopupCtrl
    {
        get => m_vLinkResourcePopupCtrl;
        set => m_vLinkResourcePopupCtrl = value;
    }

    /// <summary>Opens an empty popup, which the caller fills. Closes an earlier one.</summary>
    public KQ_RewardPopupCtrl? OpenRewardInfoCTRL()
    {
        OnCloseRewardInfoCTRL();
        m_vRewardInfoCTRL = AddPopup<KQ_RewardPopupCtrl>(KQ_Constant.m_strRewardInfoPopupUI);
        return m_vRewardInfoCTRL;
    }

    public void OnCloseRewardInfoCTRL() => DestroyUI(m_vRewardInfoCTRL.OrNull()?.Owner);

    /// <summary>
    /// Shows for a moment how a value has changed. In names, such a change is a "direct value". The popup closes by
    /// itself.
    /// </summary>
    public void AddDirectValueCtrl(KQ_DirectShowType eType = KQ_DirectShowType.count)
    {
        DestroyUI(m_vDirectValueCtrl.OrNull()?.Owner);
        var vPopup = AddPopup<KQ_DirectValueCtrl>(KQ_Constant.m_strDirectValuePopupUI);
        if (!vPopup.Exists())
            return;

        vPopup.ResetValues(m_vDirectValueData);
        vPopup.a_eDirectType = eType;
        m_vDirectValueCtrl = vPopup;

        // An open toast would cover this popup.
        m_vToast.OrNull()?.MoveDown();
    }

    public void CloseLinkResourcePopup()
    {
        DestroyUI(m_vLinkResourcePopupCtrl.OrNull()?.Owner);
        m_vLinkResourcePopupCtrl = null;
    }
}
