namespace Orvane.Game;

/// <summary>
/// Speech bubble over a unit. Shows for a while what a player has written in the chat, or what an NPC says.
/// </summary>
public class KQ_DynamicSpeechBubbleCtrl : KQ_BillboardCtrl
{
    /// <summary>Timer that hides the bubble. Each new text restarts it.</summary>
    public KQ_TimerCtrl? m_vShowChattingTime;

    /// <summary>Root of the bubble.</summary>
    public SceneObject? m_vChatOBJ;

    /// <summary>Colours of the text. The index is a value of <see cref="GROUP_TYPE"/>.</summary>
    public Colour[] m_vFontColors = [];

    public Label? m_vChatLabel;

    /// <summary>Run when the unit is removed.</summary>
    public Callback? m_vDeleteDelegate;

    /// <summary>Picture behind the text.</summary>
    public Sprite? m_vBackground;

    /// <summary>How much larger the background is than the text.</summary>
    public Vector2 m_vPadding = new(28, 18);

    /// <summary>Height at the top of the screen that must stay free for the gauges.</summary>
    public float m_fKeptFree = 100;

    /// <summary>
    /// Area at the top right of the screen that must also stay free, for the gold and items that the player gains.
    /// </summary>
    public Vector2 m_vGains = new(310, 150);

    /// <summary>Width over which a bubble moves down when it comes to the area of the gains.</summary>
    private const float SlopeWidth = 40;

    /// <summary>Usual height of the background over the unit.</summary>
    private float m_fUsualHeight;

    /// <summary>Shows what an NPC or monster says: a text key or a text. Hides the bubble if it is empty.</summary>
    public void SetSpeechNPC(string? strSpeeshKEY)
    {
        m_vChatOBJ.OrNull()?.SetActive(!string.IsNullOrEmpty(strSpeeshKEY));
        if (string.IsNullOrEmpty(strSpeeshKEY))
            return;

        ShowKeyOrText(m_vChatLabel, strSpeeshKEY);
        FitBackgroundAndStartTimer();
    }

    /// <summary>
    /// Shows a chat message of a player. Hides the bubble if the message is empty or belongs to no channel. Does
    /// nothing if the player only shows off an item in a stage.
    /// </summary>
    public void SetSpeeshBubble(string? strSpeesh, GROUP_TYPE eChatType, SHOW_TYPE eShowOff)
    {
        const GROUP_TYPE eNoChannel = GROUP_TYPE.COUNT;
        if (string.IsNullOrEmpty(strSpeesh) || eChatType == eNoChannel)
        {
            m_vChatOBJ.OrNull()?.SetActive(false);
            return;
        }

        var isItemInStage = eChatType == GROUP_TYPE.GAME_ROOM && eShowOff == SHOW_TYPE.Item;
        if (isItemInStage)
            return;

        m_vChatOBJ.OrNull()?.SetActive(true);
        m_vChatLabel.OrNull()?.Text = strSpeesh;
        if ((int)eChatType < m_vFontColors.Length)
            m_vChatLabel.OrNull()?.Colour = m_vFontColors[(int)eChatType];

        FitBackgroundAndStartTimer();
    }

    public void ResetChattingLabel() => m_vChatLabel.OrNull()?.Text = "";

    /// <summary>Called when the unit is removed. The callback removes the bubble.</summary>
    public void ExeuteDeleteDelegate() => ExecDelegate(m_vDeleteDelegate);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fUsualHeight = m_vBackground.OrNull()?.Owner.LocalPosition.Y ?? 0;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitPartsOfTemplate();
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        KeepBubbleOnScreen();
    }

    /// <summary>
    /// Moves the bubble down if its unit is so tall that it would cover the gauges at the top of the screen.
    /// </summary>
    private void KeepBubbleOnScreen()
    {
        if (m_vBackground.OrNull() is not { Owner.Active: true } vBubble)
            return;

        if (vBubble.Owner.Parent.OrNull() is not { } vHead)
            return;

        // The position of the bubble is its lower edge. Above it, there must be room for the bubble and the gauges.
        var fMiddleX = vHead.Position.X + vBubble.Size.X / 2;
        var fHeightOfGauges = GetHeightKeptFreeAt(fMiddleX);
        var fHighestOnScreen = Engine.Screen.Bounds.Max.Y - fHeightOfGauges - vBubble.Size.Y;
        var fHighestOverHead = fHighestOnScreen - vHead.Position.Y;
        var fHeight = MathF.Min(m_fUsualHeight, fHighestOverHead);
        vBubble.Owner.LocalPosition = vBubble.Owner.LocalPosition with { Y = fHeight };
    }

    /// <summary>
    /// Returns the height at the top of the screen that must stay free for the panel. It is larger at the right, where
    /// the gold and items appear that the player gains. There is a slope between the two heights, so that the bubble of
    /// a running unit doesn't jump.
    /// </summary>
    private float GetHeightKeptFreeAt(float fX)
    {
        var fLeftOfGains = Engine.Screen.Bounds.Max.X - m_vGains.X;
        var fSlopeShare = Math.Clamp((fX - fLeftOfGains) / SlopeWidth, 0, 1);
        return float.Lerp(m_fKeptFree, m_vGains.Y, fSlopeShare);
    }

    private void FitBackgroundAndStartTimer()
    {
        if (m_vChatLabel.Exists())
            m_vBackground.OrNull()?.Size = m_vChatLabel.TextSize + m_vPadding;

        m_vShowChattingTime.OrNull()?.ResetTimer();
    }
}
