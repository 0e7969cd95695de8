namespace Orvane.Game;

/// <summary>
/// The popup that counts a value from what it was to what it is, between its caption and the difference.
/// </summary>
public class KQ_DirectValueCtrl : KQ_SimpleComp
{
    [TextKey]
    private const string WealthKey = "text_key_ui_format_wealth";

    [TextKey]
    private const string RiseKey = "text_key_ui_format_up_value";

    [TextKey]
    private const string FallKey = "text_key_ui_format_down_value";

    /// <summary>The popup of a reinforcement gives the screen its input back when it goes.</summary>
    public KQ_DirectShowType m_eDirectType = KQ_DirectShowType.count;

    /// <summary>The gap on both sides of the value.</summary>
    public float m_fDistance;

    /// <summary>Its period is how long the counting takes.</summary>
    public KQ_TimerCtrl? m_vTimerCtrl;

    /// <summary>The colours of a rise and of a fall.</summary>
    public Colour[]? m_vUpArrowColor;

    /// <summary>The caption.</summary>
    public LocalizedLabel? m_vNameLocalize;

    /// <summary>
    /// The counting value. Its neighbours keep its whole width from its middle, so it is shown at twice its size.
    /// </summary>
    public Label? m_vCurrentValueLabel;

    /// <summary>The difference.</summary>
    public Label? m_vChangeValueLabel;

    /// <summary>Drawn pointing up.</summary>
    public Sprite? m_vArrow;

    /// <summary>Run when the values are shown.</summary>
    public KQ_DirectDelegate m_vStartDelegate = new();

    /// <summary>Run by <see cref="OnEndDelegate"/>.</summary>
    public KQ_DirectDelegate m_vEndDelegate = new();

    private Coroutine? m_vCounting;

    public KQ_DirectShowType a_eDirectType
    {
        get => m_eDirectType;
        set => m_eDirectType = value;
    }

    public Label? a_vCurrentValueLabel => m_vCurrentValueLabel;

    public virtual Colour GetColor(KQ_UserUpDownColorType eType) =>
        (uint)eType < m_vUpArrowColor?.Length ? m_vUpArrowColor[(int)eType] : Colour.White;

    public void ResetValues(KQ_DirectValueData? vData)
    {
        if (vData != null)
        {
            ShowChange(vData);
            Start(OnRealTimeResetPosition());
            m_vStartDelegate.ExecDelegates();
        }
    }

    /// <summary>For a popup that is used again and again, and whose owner places the labels.</summary>
    public void ResetMiniGameValues(KQ_DirectValueData? vData)
    {
        if (vData != null)
        {
            m_vNameLocalize.OrNull()?.Key = vData.a_strKey;
            ShowChange(vData);
            m_vStartDelegate.ExecDelegates();
        }
    }

    public void SetStartMiniGameValue(long lValue) => ResetWealth(m_vCurrentValueLabel, lValue);

    public void OnEndDelegate() => m_vEndDelegate.ExecDelegates();

    /// <summary>
    /// Keeps caption and difference beside the value while it grows or shrinks. The caller starts it.
    /// </summary>
    public IEnumerator OnRealTimeResetPosition()
    {
        while (m_vCurrentValueLabel.Exists())
        {
            var fReach = m_vCurrentValueLabel.Width + m_fDistance;
            m_vNameLocalize.OrNull()?.Owner.LocalPosition = new Vector3(m_vCurrentValueLabel.FontSize - fReach, 0, 0);
            m_vChangeValueLabel.OrNull()?.Owner.LocalPosition = new Vector3(fReach, 0, 0);
            yield return null;
        }
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (m_eDirectType == KQ_DirectShowType.Reinforce_Direct)
            CurrentScreen?.OnEnableUICamera();
    }

    private void ShowChange(KQ_DirectValueData vData)
    {
        ResetLocalizeKEY(m_vNameLocalize, vData.a_strKey);
        ShowDifference(vData.a_lAfterValue - vData.a_lBeforeValue);

        // Two counts at once would take turns on the label.
        m_vCounting?.Stop();
        var fSeconds = m_vTimerCtrl.OrNull()?.a_vTimer.a_fTime ?? 0;
        if (fSeconds <= 0)
        {
            m_vCurrentValueLabel.OrNull()?.SetNumbers(WealthKey, vData.a_lAfterValue);
        }
        else if (CurrentScreen is { } vScreen)
        {
            m_vCounting = Start(
                vScreen.OnRealtimeChangeLabelValue(
                    m_vCurrentValueLabel,
                    WealthKey,
                    vData.a_lBeforeValue,
                    vData.a_lAfterValue,
                    fSeconds
                )
            );
        }
    }

    private void ShowDifference(long lChange)
    {
        var (strKEY, vColour) = lChange switch
        {
            > 0 => (RiseKey, GetColor(KQ_UserUpDownColorType.up)),
            < 0 => (FallKey, GetColor(KQ_UserUpDownColorType.down)),
            _ => (WealthKey, Colour.White),
        };
        m_vChangeValueLabel.OrNull()?.SetNumbers(strKEY, Math.Abs(lChange));
        m_vChangeValueLabel.OrNull()?.Colour = vColour;
        if (m_vArrow.Exists())
        {
            m_vArrow.Owner.SetActive(lChange != 0);
            m_vArrow.Colour = vColour;
            m_vArrow.Owner.LocalEuler = new Vector3(0, 0, lChange < 0 ? 180 : 0);
        }
    }
}
