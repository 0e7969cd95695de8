namespace Orvane.Game;

/// <summary>What a player has typed or a townsperson says, over the head for a while.</summary>
public class KQ_DynamicSpeechBubbleCtrl : KQ_BillboardCtrl
{
    /// <summary>Restarted by every line.</summary>
    public KQ_TimerCtrl? m_vShowChattingTime;

    /// <summary>The bubble.</summary>
    public SceneObject? m_vChatOBJ;

    /// <summary>By chat group.</summary>
    public Colour[] m_vFontColors = [];

    /// <summary>The line.</summary>
    public Label? m_vChatLabel;

    /// <summary>Run when the unit goes.</summary>
    public Callback? m_vDeleteDelegate;

    /// <summary>Drawn round the line.</summary>
    public Sprite? m_vBackground;

    /// <summary>What the background is larger than the line.</summary>
    public Vector2 m_vPadding = new(28, 18);

    /// <summary>The strip at the top of the screen that belongs to gauges and bars.</summary>
    public float m_fKeptFree = 100;

    /// <summary>At its right end the gains hang lower: how wide they are, and to where they reach down.</summary>
    public Vector2 m_vGains = new(310, 150);

    // The way to the right on which a bubble sinks to below them.
    private const float SlidesOver = 40;

    private float m_fRise;

    public void SetSpeechNPC(string? strSpeeshKEY)
    {
        m_vChatOBJ.OrNull()?.SetActive(!string.IsNullOrEmpty(strSpeeshKEY));
        if (string.IsNullOrEmpty(strSpeeshKEY))
            return;

        ShowKeyOrText(m_vChatLabel, strSpeeshKEY);
        Open();
    }

    public void SetSpeeshBubble(string? strSpeesh, GROUP_TYPE eChatType, SHOW_TYPE eShowOff)
    {
        if (string.IsNullOrEmpty(strSpeesh) || eChatType == GROUP_TYPE.COUNT)
        {
            m_vChatOBJ.OrNull()?.SetActive(false);
        }
        else if (eChatType != GROUP_TYPE.GAME_ROOM || eShowOff != SHOW_TYPE.Item)
        {
            m_vChatOBJ.OrNull()?.SetActive(true);
            m_vChatLabel.OrNull()?.Text = strSpeesh;
            if ((int)eChatType < m_vFontColors.Length)
                m_vChatLabel.OrNull()?.Colour = m_vFontColors[(int)eChatType];

            Open();
        }
    }

    /// <summary>Monsters speak as they roar, and then some lift what they carry high over their heads.</summary>
    public override Vector3 CalcPOS(KQ_UnitBase? vHost)
    {
        var vHead = base.CalcPOS(vHost);
        return vHost.Exists() && vHost.Owner.Get<Portrait>().OrNull() is { } vPortrait
            ? vHead + Vector3.UnitY * MathF.Max(0, vPortrait.Top * vHost.Owner.WorldScale.Y - vHost.a_fHeight)
            : vHead;
    }

    public void ResetChattingLabel() => m_vChatLabel.OrNull()?.Text = "";

    public void ExeuteDeleteDelegate() => ExecDelegate(m_vDeleteDelegate);

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fRise = m_vBackground.OrNull()?.Owner.LocalPosition.Y ?? 0;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        EntryTemplateParts();
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (
            m_vBackground.OrNull() is not { Owner.Active: true } vBubble
            || vBubble.Owner.Parent.OrNull() is not { } vHead
        )
        {
            return;
        }

        // Whoever is taller than the picture still speaks in it.
        var vEnd = Engine.Screen.Bounds.Max;
        var fUnderGains = Math.Clamp((vHead.Position.X + vBubble.Size.X / 2 - vEnd.X + m_vGains.X) / SlidesOver, 0, 1);
        var fHighest = vEnd.Y - float.Lerp(m_fKeptFree, m_vGains.Y, fUnderGains) - vBubble.Size.Y - vHead.Position.Y;
        vBubble.Owner.LocalPosition = vBubble.Owner.LocalPosition with { Y = MathF.Min(m_fRise, fHighest) };
    }

    private void Open()
    {
        if (m_vChatLabel.Exists())
            m_vBackground.OrNull()?.Size = m_vChatLabel.TextSize + m_vPadding;

        m_vShowChattingTime.OrNull()?.ResetTimer();
    }
}
