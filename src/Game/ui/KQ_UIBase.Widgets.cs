namespace Orvane.Game;

// The screen's popups that explain a reward, a changed value, and where to get a resource.
public partial class KQ_UIBase
{
    protected readonly KQ_DirectValueData m_vDirectValueData = new();
    protected KQ_RewardPopupCtrl? m_vRewardInfoCTRL;
    protected KQ_DirectValueCtrl? m_vDirectValueCtrl;
    protected KQ_LinkResourcePopupCtrl? m_vLinkResourcePopupCtrl;

    /// <summary>What <see cref="AddDirectValueCtrl"/> shows. A feature fills it before and after its change.</summary>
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

    /// <summary>A new, empty popup in place of the open one. The caller tells it what to show.</summary>
    public KQ_RewardPopupCtrl? OpenRewardInfoCTRL()
    {
        OnCloseRewardInfoCTRL();
        return m_vRewardInfoCTRL = AddPopup<KQ_RewardPopupCtrl>(KQ_Constant.m_strRewardInfoPopupUI);
    }

    public void OnCloseRewardInfoCTRL() => DestroyUI(m_vRewardInfoCTRL.OrNull()?.Owner);

    /// <summary>The popup goes by itself.</summary>
    public void AddDirectValueCtrl(KQ_DirectShowType eType)
    {
        if (AddPopup<KQ_DirectValueCtrl>(KQ_Constant.m_strDirectValuePopupUI).OrNull() is { } vPopup)
        {
            vPopup.ResetValues(m_vDirectValueData);
            vPopup.a_eDirectType = eType;
            m_vDirectValueCtrl = vPopup;
            m_vToast.OrNull()?.MakeRoom();
        }
    }

    public void CloseLinkResourcePopup()
    {
        DestroyUI(m_vLinkResourcePopupCtrl.OrNull()?.Owner);
        m_vLinkResourcePopupCtrl = null;
    }
}
