namespace Orvane.Game;

/// <summary>Popup after a death in a free fight. Offers revivals, and counts down to the automatic one.</summary>
public class KQ_RevivalCtrl : KQ_PauseCtrl
{
    public enum LABELs
    {
        MESSAGE,
        COUNT_DOWN,
        CAUTION,
        COUNT,
    }

    /// <summary>Buttons of the layout with three buttons.</summary>
    public KQ_IconButtonCtrl?[]? m_vThreeButtonGROUP;

    /// <summary>Buttons of the layout with two buttons.</summary>
    public KQ_IconButtonCtrl?[]? m_vTwoButtonGROUP;

    /// <summary>Button of the layout with one button.</summary>
    public KQ_IconButtonCtrl?[]? m_vOneButtonGROUP;

    /// <summary>The three layouts. The index is a <see cref="KQ_MBType"/>. All are hidden at first.</summary>
    public SceneObject?[]? m_vGROUPs;

    /// <summary>Texts of the popup. The index is a <see cref="LABELs"/>. All are hidden at first.</summary>
    public Label?[]? m_vLABELs;

    /// <summary>Pictures of the NPCs who can speak the text. All are hidden at first.</summary>
    public Sprite?[]? m_vNPCs;

    /// <summary>Template with the icons of the buttons.</summary>
    public SceneObject? m_vImageSET;

    // Called when the countdown ends.
    private Callback?[]? m_vTIMER_DELEGATEs;

    // Seconds that are left of the countdown, or 0 without one.
    private float m_fTIME;

    public SceneObject? GetButtonGROUP(int iType) => m_vGROUPs.At(iType);

    public Label? GetLABEL(int iIndex) => m_vLABELs.At(iIndex);

    public Sprite? GetNPC(int iIndex) => m_vNPCs.At(iIndex);

    /// <summary>Fills the popup. All arrays have one entry for each button.</summary>
    /// <param name="eType">Number of buttons.</param>
    /// <param name="strMSG">Main text.</param>
    /// <param name="strCAUTION">Warning, or null.</param>
    /// <param name="fTIME">Seconds of the countdown, or 0 for none.</param>
    /// <param name="iNPC">Index of the NPC's picture.</param>
    /// <param name="vICONs">Icons of the buttons.</param>
    /// <param name="vKEYs">Text keys of the buttons.</param>
    /// <param name="vCOUNTs">Numbers beside the icons, such as prices.</param>
    /// <param name="vHighlights">True for each button that is highlighted.</param>
    /// <param name="vTimerDelegates">Called when the countdown ends.</param>
    /// <param name="vDelegates">Called when a button is pressed.</param>
    public virtual void InitUI(
        KQ_MBType eType,
        string? strMSG,
        string? strCAUTION,
        float fTIME,
        int iNPC,
        IMAGE_TYPE[]? vICONs,
        string?[]? vKEYs,
        string?[]? vCOUNTs,
        bool[]? vHighlights,
        Callback?[]? vTimerDelegates,
        Callback?[]?[]? vDelegates
    )
    {
        if (GetButtonGROUP((int)eType).OrNull() is not { } vLayout)
            return;

        vLayout.SetActive(true);
        ShowText(LABELs.MESSAGE, strMSG);
        ShowText(LABELs.CAUTION, strCAUTION);
        if (fTIME > 0)
        {
            m_fTIME = fTIME;
            m_vTIMER_DELEGATEs = vTimerDelegates;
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
                    vHighlights?.ElementAtOrDefault(i) ?? false,
                    vDelegates?.ElementAtOrDefault(i)
                );
        }
    }

    /// <summary>Runs the countdown. Call it once a frame.</summary>
    public void UpdateUI()
    {
        if (m_fTIME <= 0)
            return;

        var iShownSeconds = (int)m_fTIME;
        m_fTIME -= Time.Delta;
        if (m_fTIME <= 0)
            Start(ExecTimerDELEGATEs());
        else if ((int)m_fTIME != iShownSeconds)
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

    private void ShowText(LABELs eLabel, string? strText)
    {
        if (string.IsNullOrEmpty(strText) || GetLABEL((int)eLabel).OrNull() is not { } vLabel)
            return;

        vLabel.Text = strText;
        vLabel.Owner.SetActive(true);
    }
}
