namespace Orvane.Game;

/// <summary>The plate over a unit: life, name, team, guild, title, and the countdown of a revival.</summary>
public partial class KQ_DynamicGaugeCtrl : KQ_BillboardCtrl
{
    private const float RestSeconds = 0.6f;

    private static readonly IReadOnlyList<string> m_vTeamSpriteNames = ["battle_team_mark_02", "battle_team_mark_01"];
    private static readonly IReadOnlyList<Colour> m_vTeamColors =
    [
        Colour.FromRgba(0x00FFDFFF),
        Colour.FromRgba(0xE7002BFF),
    ];

    /// <summary>A team mark may be shown.</summary>
    public bool m_bUseSymbol = true;

    /// <summary>The team mark, which has a sprite.</summary>
    public SceneObject? m_vTeamSymbol;

    /// <summary>The life.</summary>
    public KQ_GaugeCtrl? m_vGaugeCtrl;

    /// <summary>The filled part of the life.</summary>
    public Sprite? m_vLifeBar;

    /// <summary>Run when the unit goes.</summary>
    public Callback? m_vDeleteDelegate;

    /// <summary>Shown for a guild of the master league.</summary>
    public SceneObject? m_vGuildMasterLeagueIcon;

    /// <summary>The unit's name, and its guild's.</summary>
    public Label? m_vNameLabel,
        m_vGuildNameLabel;

    /// <summary>Background and emblem.</summary>
    public Sprite?[]? m_vGuildSymbol;

    /// <summary>Marks the boss of a subjugation.</summary>
    public Sprite? m_vTBossSymbol;

    /// <summary>The title's place without a guild line, and with one.</summary>
    public LocalizedLabel?[]? m_vMercenaryTitleLocalize;

    /// <summary>Counts a revival down.</summary>
    public KQ_TimerCtrl? m_vRevivalTimer;

    /// <summary>What is hidden meanwhile.</summary>
    public SceneObject? m_vBaseParent;

    /// <summary>The root of all that, which goes with the panel and gives way to the window of a result.</summary>
    public SceneObject? m_vDisplay;

    /// <summary>Name, guild and title. In a party they show only over who stands.</summary>
    public SceneObject? m_vNames;

    private float m_fMovedTime = float.NegativeInfinity;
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

    [NotContent]
    public bool a_vActiveSymbol
    {
        set => m_vTeamSymbol.OrNull()?.SetActive(value && m_bUseSymbol && IsCharacter);
    }

    [NotContent]
    public bool a_vActiveGuildInfo
    {
        set => ShowGuild(value && m_bUseGuildSymbol && m_bUseGuild && IsCharacter);
    }

    [NotContent]
    public bool a_vActiveGauge
    {
        set => m_vGaugeCtrl.OrNull()?.Owner.SetActive(value);
    }

    [NotContent]
    public float a_fResetValue
    {
        set => m_vGaugeCtrl.OrNull()?.ResetValue(value);
    }

    [NotContent]
    public float a_fInitializeValue
    {
        set => m_vGaugeCtrl.OrNull()?.InitValue(value);
    }

    private bool IsCharacter => a_eUnitType == KQ_UnitType.Char;

    public void SetNameLabel(string? strName)
    {
        if (!string.IsNullOrEmpty(strName))
            ShowKeyOrText(m_vNameLabel, strName);
    }

    /// <summary>Where everybody fights everybody, only the player's own team has a colour.</summary>
    public void ResetTeamColor(byte btTeam)
    {
        if (StageMode.Get(a_eStageTyep).IsFreeForAll)
        {
            if ((KQ_UIBase.a_vCurrentUI as KQ_PlayUI).OrNull()?.a_vMainChar.OrNull() is not { } vMain)
                return;

            var bOwn = btTeam == vMain.a_vTeam;
            m_vNameLabel.OrNull()?.Colour = bOwn ? m_vTeamColors[0] : Colour.White;
            if (!bOwn)
                m_vGaugeCtrl.OrNull()?.ResetTeam(1);
        }
        else if (
            btTeam < m_vTeamColors.Count
            && m_vNameLabel.Exists()
            && m_vTeamSymbol.OrNull()?.Get<Sprite>().OrNull() is { } vMark
        )
        {
            vMark.Colour = m_vTeamColors[btTeam];
            m_vNameLabel.Colour = ColourTags.MakeReadable(vMark.Colour);
            vMark.SpriteName = m_vTeamSpriteNames[btTeam];
            m_vGaugeCtrl.OrNull()?.ResetTeam(btTeam);
        }
    }

    public void ResetGuildInfo(string? strGuildName, int iGuildSymbolID, KQ_GuildLeague eGuildLeague, bool bUse)
    {
        m_vGuildMasterLeagueIcon.OrNull()?.SetActive(eGuildLeague == KQ_GuildLeague.Master);
        ResetGuildInfo(strGuildName, iGuildSymbolID, bUse);
    }

    public void ResetGuildInfo(string? strGuildName, int iGuildSymbolID, bool bUse)
    {
        m_bUseGuildSymbol = bUse && iGuildSymbolID >= 0 && !string.IsNullOrEmpty(strGuildName);
        ShowGuild(m_bUseGuildSymbol);
        if (!m_bUseGuildSymbol)
            return;

        m_bUseGuild = true;
        a_strGuildName = $"<{strGuildName}>";
        CurrentScreen?.ResetGuildSymbol(iGuildSymbolID, m_vGuildSymbol.At(1), m_vGuildSymbol.At(0));
    }

    /// <summary>Marks the boss where all players are against him.</summary>
    public void ResetTBossSymbol(bool bActive)
    {
        if (KQ_UIBase.CurrentMode is FieldMode { IsPvp: false })
            m_vTBossSymbol.OrNull()?.Owner.SetActive(bActive);
    }

    public void ResetMercenaryTitle(string? strTitleKEY)
    {
        for (var i = 0; i < m_vMercenaryTitleLocalize?.Length; i++)
        {
            var bShown = !string.IsNullOrEmpty(strTitleKEY) && i == (m_bUseGuild ? 1 : 0);
            m_vMercenaryTitleLocalize.At(i).OrNull()?.Owner.SetActive(bShown);
            if (bShown)
                ResetLocalizeKEY(m_vMercenaryTitleLocalize[i], strTitleKEY);
        }
    }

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

    public void ExeuteDeleteDelegate() => ExecDelegate(m_vDeleteDelegate);

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        EntryTemplateParts();
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        PlateBoard.a_inst.Arrange();
        m_vDisplay
            .OrNull()
            ?.SetActive(Stage is not { } vStage || vStage is { ShowsOutcome: false, a_vGameUIs.Active: true });
        if (IsCharacter && Stage?.Mode is { BringsBots: true, IsPvp: false })
            ShowNamesAtRest();
    }

    private void ShowNamesAtRest()
    {
        if (a_vHostUnit is KQ_AnimatableUnit { IsRunning: true })
            m_fMovedTime = Time.Now;

        m_vNames.OrNull()?.SetActive(Time.Now - m_fMovedTime > RestSeconds);
    }

    private void ShowGuild(bool bShown)
    {
        m_vGuildNameLabel.OrNull()?.Owner.SetActive(bShown);
        foreach (var vSprite in m_vGuildSymbol ?? [])
            vSprite.OrNull()?.Owner.SetActive(bShown);
    }
}
