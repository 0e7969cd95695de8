namespace Orvane.Game;

/// <summary>
/// Name plate over a unit. It shows the health, the name, the team, the guild and the title, or the time until a
/// revival.
/// </summary>
public partial class KQ_DynamicGaugeCtrl : KQ_BillboardCtrl
{
    private static readonly IReadOnlyList<string> m_vTeamSpriteNames = ["battle_team_mark_02", "battle_team_mark_01"];
    private static readonly IReadOnlyList<Colour> m_vTeamColors =
    [
        Colour.FromRgba(0x00FFDFFF),
        Colour.FromRgba(0xE7002BFF),
    ];

    /// <summary>False if the team mark is never shown.</summary>
    public bool m_bUseSymbol = true;

    /// <summary>Mark of the team. It has a sprite.</summary>
    public SceneObject? m_vTeamSymbol;

    /// <summary>Gauge of the health.</summary>
    public KQ_GaugeCtrl? m_vGaugeCtrl;

    /// <summary>Filled part of the health gauge.</summary>
    public Sprite? m_vLifeBar;

    /// <summary>Run when the unit is removed.</summary>
    public Callback? m_vDeleteDelegate;

    /// <summary>Icon that is shown for a guild in the master league.</summary>
    public SceneObject? m_vGuildMasterLeagueIcon;

    public Label? m_vNameLabel;
    public Label? m_vGuildNameLabel;

    /// <summary>Emblem of the guild: [0] background, [1] symbol.</summary>
    public Sprite?[]? m_vGuildSymbol;

    /// <summary>Mark of a boss in the Trial of Valour.</summary>
    public Sprite? m_vTBossSymbol;

    /// <summary>Labels for the title: [0] without a guild, [1] with a guild name above it.</summary>
    public LocalizedLabel?[]? m_vMercenaryTitleLocalize;

    /// <summary>Countdown until a revival.</summary>
    public KQ_TimerCtrl? m_vRevivalTimer;

    /// <summary>Parent of everything that is hidden during that countdown.</summary>
    public SceneObject? m_vBaseParent;

    /// <summary>
    /// Root of all widgets. It is hidden together with the panel, and while the result window is open.
    /// </summary>
    public SceneObject? m_vDisplay;

    private bool m_bUseGuildSymbol = true;
    private bool m_bUseGuild;

    [NotContent]
    public KQ_UnitType a_eUnitType { get; set; }

    [NotContent]
    public KQ_RelationType a_eRelationType { get; set; } = KQ_RelationType.none;

    [NotContent]
    public KQ_StageType a_eStageTyep { get; set; } = KQ_StageType.count;

    [NotContent]
    public bool a_UseSymbol
    {
        get => m_bUseSymbol;
        set => m_bUseSymbol = value;
    }

    [NotContent]
    public bool a_UseGuildSymbol
    {
        get => m_bUseGuildSymbol;
        set => m_bUseGuildSymbol = value;
    }

    [NotContent]
    public float a_fDockingPos
    {
        get => m_fDockingPOS;
        set => m_fDockingPOS = value;
    }

    [NotContent]
    public string a_strNickname
    {
        get => m_vNameLabel.OrNull()?.Text ?? "";
        set => m_vNameLabel.OrNull()?.Text = value;
    }

    [NotContent]
    public string a_strGuildName
    {
        get => m_vGuildNameLabel.OrNull()?.Text ?? "";
        set => m_vGuildNameLabel.OrNull()?.Text = value;
    }

    /// <summary>Shows or hides the team mark. Only heroes have one.</summary>
    [NotContent]
    public bool a_vActiveSymbol
    {
        set => m_vTeamSymbol.OrNull()?.SetActive(value && m_bUseSymbol && IsCharacter);
    }

    /// <summary>Shows or hides the guild, if the hero has one.</summary>
    [NotContent]
    public bool a_vActiveGuildInfo
    {
        set => SetGuildVisible(value && m_bUseGuildSymbol && m_bUseGuild && IsCharacter);
    }

    /// <summary>Shows or hides the health gauge.</summary>
    [NotContent]
    public bool a_vActiveGauge
    {
        set => m_vGaugeCtrl.OrNull()?.Owner.SetActive(value);
    }

    /// <summary>Health from 0 to 1. The gauge moves to the new value.</summary>
    [NotContent]
    public float a_fResetValue
    {
        set => m_vGaugeCtrl.OrNull()?.ResetValue(value);
    }

    /// <summary>Health from 0 to 1. The gauge shows the new value immediately.</summary>
    [NotContent]
    public float a_fInitializeValue
    {
        set => m_vGaugeCtrl.OrNull()?.InitValue(value);
    }

    private bool IsCharacter => a_eUnitType == KQ_UnitType.Char;

    /// <summary>Shows a name, or the text of a text key. Does nothing without a name.</summary>
    public void SetNameLabel(string? strName)
    {
        if (!string.IsNullOrEmpty(strName))
            ShowKeyOrText(m_vNameLabel, strName);
    }

    /// <summary>
    /// Shows the colour of a team in the name and the team mark. If everybody fights for themselves, only the player's
    /// own name has a colour. The health bar shows who is an enemy: the player's own team can have either colour.
    /// </summary>
    public void ResetTeamColor(byte btTeam)
    {
        if ((KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vMainChar.OrNull() is not { } vPlayersHero)
            return;

        var isOwnTeam = btTeam == vPlayersHero.a_vTeam;
        m_vLifeBar.OrNull()?.SpriteName = isOwnTeam ? "gauge_hp" : "gauge_enemy";

        if (StageMode.Get(a_eStageTyep).IsFreeForAll)
            m_vNameLabel.OrNull()?.Colour = isOwnTeam ? m_vTeamColors[0] : Colour.White;
        else if (btTeam < m_vTeamColors.Count)
            SetTeamColour(btTeam);
    }

    public void ResetGuildInfo(string? strGuildName, int iGuildSymbolID, KQ_GuildLeague eGuildLeague, bool isShown)
    {
        m_vGuildMasterLeagueIcon.OrNull()?.SetActive(eGuildLeague == KQ_GuildLeague.Master);
        ResetGuildInfo(strGuildName, iGuildSymbolID, isShown);
    }

    /// <summary>Shows the name and the emblem of a guild, or hides them.</summary>
    /// <param name="isShown">If false, the guild is always hidden.</param>
    public void ResetGuildInfo(string? strGuildName, int iGuildSymbolID, bool isShown)
    {
        m_bUseGuildSymbol = isShown && iGuildSymbolID >= 0 && !string.IsNullOrEmpty(strGuildName);
        SetGuildVisible(m_bUseGuildSymbol);
        if (!m_bUseGuildSymbol)
            return;

        m_bUseGuild = true;
        a_strGuildName = $"<{strGuildName}>";
        CurrentScreen?.ResetGuildSymbol(iGuildSymbolID, m_vGuildSymbol.At(1), m_vGuildSymbol.At(0));
    }

    /// <summary>Marks a boss on fields where all players fight together.</summary>
    public void ResetTBossSymbol(bool bActive)
    {
        if (KQ_UIBase.CurrentMode is FieldMode { IsPvp: false })
            m_vTBossSymbol.OrNull()?.Owner.SetActive(bActive);
    }

    /// <summary>Shows a title in the right label, or hides both labels if there is none.</summary>
    public void ResetMercenaryTitle(string? strTitleKEY)
    {
        var iUsedLabel = m_bUseGuild ? 1 : 0;
        for (var i = 0; i < m_vMercenaryTitleLocalize?.Length; i++)
        {
            var isUsed = !string.IsNullOrEmpty(strTitleKEY) && i == iUsedLabel;
            m_vMercenaryTitleLocalize.At(i).OrNull()?.Owner.SetActive(isUsed);
            if (isUsed)
                ResetLocalizeKEY(m_vMercenaryTitleLocalize[i], strTitleKEY);
        }
    }

    /// <summary>Shows the countdown of a revival instead of everything else.</summary>
    public void StartRevival()
    {
        m_vBaseParent.OrNull()?.SetActive(false);
        m_vRevivalTimer.OrNull()?.Owner.SetActive(true);
        m_vRevivalTimer.OrNull()?.ResetTimer();
    }

    public void EndRevival()
    {
        m_vBaseParent.OrNull()?.SetActive(true);
        m_vRevivalTimer.OrNull()?.Owner.SetActive(false);
    }

    /// <summary>Called when the unit is removed. The callback removes the plate.</summary>
    public void ExeuteDeleteDelegate() => ExecDelegate(m_vDeleteDelegate);

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitPartsOfTemplate();
    }

    /// <summary>Moves the plate to its place, and hides what should not be seen now.</summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        NamePlateLayout.a_inst.Arrange();

        var vStage = Stage;
        var isVisible = vStage == null || vStage is { ShowsOutcome: false, a_vGameUIs.Active: true };
        m_vDisplay.OrNull()?.SetActive(isVisible);
    }

    private void SetTeamColour(byte btTeam)
    {
        if (!m_vNameLabel.Exists() || m_vTeamSymbol.OrNull()?.Get<Sprite>().OrNull() is not { } vMark)
            return;

        vMark.Colour = m_vTeamColors[btTeam];
        m_vNameLabel.Colour = ColourTags.MakeReadable(vMark.Colour);
        vMark.SpriteName = m_vTeamSpriteNames[btTeam];
    }

    private void SetGuildVisible(bool isVisible)
    {
        m_vGuildNameLabel.OrNull()?.Owner.SetActive(isVisible);
        foreach (var vSprite in m_vGuildSymbol ?? [])
            vSprite.OrNull()?.Owner.SetActive(isVisible);
    }
}
