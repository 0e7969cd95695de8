namespace Orvane.Game;

/// <summary>What a player who has fallen in a free fight can do, and how long until he stands up by himself.</summary>
public class KQ_RevivalCtrl : KQ_PauseCtrl
{
    public enum LABELs
    {
        MESSAGE,
        COUNT_DOWN,
        CAUTION,
        COUNT,
    }

    /// <summary>The buttons of the layout with three.</summary>
    public KQ_IconButtonCtrl?[]? m_vThreeButtonGROUP;

    /// <summary>The buttons of the layout with two.</summary>
    public KQ_IconButtonCtrl?[]? m_vTwoButtonGROUP;

    /// <summary>The button of the layout with one.</summary>
    public KQ_IconButtonCtrl?[]? m_vOneButtonGROUP;

    /// <summary>The layouts, by <see cref="KQ_MBType"/>; all start hidden.</summary>
    public SceneObject?[]? m_vGROUPs;

    /// <summary>By <see cref="LABELs"/>; all start hidden.</summary>
    public Label?[]? m_vLABELs;

    /// <summary>The speakers' pictures; all start hidden.</summary>
    public Sprite?[]? m_vNPCs;

    /// <summary>The template of the buttons' icons.</summary>
    public SceneObject? m_vImageSET;

    private Callback?[]? m_vTIMER_DELEGATEs;
    private float m_fTIME;

    public SceneObject? GetButtonGROUP(int iType) => m_vGROUPs.At(iType);

    public Label? GetLABEL(int iIndex) => m_vLABELs.At(iIndex);

    public Sprite? GetNPC(int iIndex) => m_vNPCs.At(iIndex);

    public virtual void InitUI(
        KQ_MBType eType,
        string? strMSG,
        string? strCAUTION,
        float fTIME,
        int iNPC,
        IMAGE_TYPE[]? vICONs,
        string?[]? vKEYs,
        string?[]? vCOUNTs,
        bool[]? vFXs,
        Callback?[]? vTimerDelegates,
        Callback?[]?[]? vDelegates
    )
    {
        if (GetButtonGROUP((int)eType).OrNull() is not { } vLayout)
            return;

        vLayout.SetActive(true);
        Say(LABELs.MESSAGE, strMSG);
        Say(LABELs.CAUTION, strCAUTION);
        if (fTIME > 0)
        {
            (m_fTIME, m_vTIMER_DELEGATEs) = (fTIME, vTimerDelegates);
            ShowSeconds();
        }

        GetNPC(iNPC).OrNull()?.Owner.SetActive(true);
        var vButtons = eType switch
        {
            KQ_MBType.OneButton => m_vOneButtonGROUP,
            KQ_MBType.TwoButton => m_vTwoButtonGROUP,
            KQ_MBType.ThreeButton => m_vThreeButtonGROUP,
            _ => null,
        };
        for (var i = 0; i < vButtons?.Length; i++)
        {
            vButtons[i]
                .OrNull()
                ?.InitBUTTON(
                    m_vImageSET,
                    i < vICONs?.Length ? vICONs[i] : IMAGE_TYPE.NONE,
                    vKEYs?.ElementAtOrDefault(i),
                    vCOUNTs?.ElementAtOrDefault(i),
                    vFXs?.ElementAtOrDefault(i) ?? false,
                    vDelegates?.ElementAtOrDefault(i)
                );
        }
    }

    /// <summary>One frame of the countdown.</summary>
    public void UpdateUI()
    {
        if (m_fTIME <= 0)
            return;

        var iBefore = (int)m_fTIME;
        m_fTIME -= Time.Delta;
        if (m_fTIME <= 0)
            Start(ExecTimerDELEGATEs());
        else if ((int)m_fTIME != iBefore)
            ShowSeconds();
    }

    private IEnumerator ExecTimerDELEGATEs()
    {
        yield return Wait.EndOfFrame;
        ExecDelegates(m_vTIMER_DELEGATEs);
    }

    private void ShowSeconds()
    {
        var vLabel = GetLABEL((int)LABELs.COUNT_DOWN);
        ResetWealth(vLabel, (int)m_fTIME);
        vLabel.OrNull()?.Owner.SetActive(true);
    }

    private void Say(LABELs eLabel, string? strText)
    {
        if (!string.IsNullOrEmpty(strText) && GetLABEL((int)eLabel).OrNull() is { } vLabel)
        {
            vLabel.Text = strText;
            vLabel.Owner.SetActive(true);
        }
    }
}
