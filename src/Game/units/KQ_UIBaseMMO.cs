namespace Orvane.Game;

/// <summary>
/// Base class of the screens that players can share through a room: the town and all stages. It has the player's hero
/// and the stick.
/// </summary>
public partial class KQ_UIBaseMMO : KQ_UIBaseEx, IHeroScreen
{
    /// <summary>Run when the game starts.</summary>
    public Callback?[]? m_vOnStartGame;

    protected readonly KQ_Netstick m_vNetstick = new();
    protected KQ_CharacterCtrl? m_vMainChar;

    /// <summary>Bots that this client controls.</summary>
    protected KQ_CharacterCtrl?[]? m_vCharacterBOTs;

    private Action? m_vSendPackets;

    /// <summary>True if players who enter a battle that has begun cannot be hit for the first seconds.</summary>
    protected bool SparesNewcomers => Mode.JoinsRunningBattle || Mode is PlunderMode;

    /// <summary>Hero of this client's player.</summary>
    public KQ_CharacterCtrl? a_vMainChar => m_vMainChar;

    public KQ_Netstick a_vNetstick => m_vNetstick;

    /// <summary>Stick on the screen. Null until it has been created.</summary>
    public KQ_JoystickCtrl? a_vJoystickCtrl => m_vNetstick.a_vJoystickCtrl;

    public bool AreArrowsForHero => m_vNetstick.TakesKeys;

    /// <summary>The gamepad's D-pad moves the hero only in a stage, because it selects buttons elsewhere.</summary>
    public bool IsDPadForHero => this is KQ_PlayUI;

    /// <summary>True if name plates show titles: in the town and on fields.</summary>
    private bool ShowsTitles => this is KQ_SquareUI or KQ_PlayUI { a_bIsField: true };

    public KQ_CharacterCtrl? GetBotChar(int iIndex) => m_vCharacterBOTs.At(iIndex);

    /// <summary>Handles the reply to a search for an opponent that the player has started in a stage.</summary>
    public virtual void ArenaMatchResult(CS_PVP_ACK vMSG) { }

    /// <summary>Makes the player's hero run to another unit.</summary>
    public virtual void MoveMAIN(KQ_AnimatableUnit? vGOAL) => m_vNetstick.RunTO(m_vMainChar, vGOAL);

    public override void EnableINPUT(bool bEnable)
    {
        if (!bEnable)
            m_vNetstick.ReleaseALL();

        base.EnableINPUT(bEnable);
    }

    public override void ShowGameUIs(bool bShow)
    {
        m_vNetstick.ResetJoystickVisible(bShow);
        base.ShowGameUIs(bShow);
    }

    /// <summary>Shows or hides the widgets of the game. Despite its name, it doesn't lock anything.</summary>
    public void LockGameUIs(bool bShow) => ShowGameUIs(bShow);

    public virtual void OnStartGame()
    {
        ExecDelegates(m_vOnStartGame);
        m_vMainChar.OrNull()?.m_vDynamicGaugeCtrl.OrNull()?.ResetPosition(m_vMainChar);
    }

    /// <summary>Creates the stick on the screen, unless the scene has no place for it.</summary>
    public virtual void InitNetstick()
    {
        if (!m_vGameUIs.Exists() || AddDynamicUI(KQ_Constant.m_strJoystickUI, m_vGameUIs).OrNull() is not { } vWidget)
            return;

        m_vNetstick.ResetJoystickCtrl(vWidget.Find<KQ_JoystickCtrl>(alsoInactive: true));
        m_vNetstick.ResetCamera(m_vCamera3D);
    }

    /// <summary>Creates the player's hero. The stick steers them, and the camera follows them.</summary>
    public virtual void InitMainChar(Vector3 vPOS, Vector3 vROT)
    {
        // The hero's bots, if there are any, are created after this.
        m_vCharacterBOTs = null;
        var vUnit = CreateUnit(
            Account.GetCharacterDB(),
            vSpawn: null,
            KQ_UnitType.Char,
            vBasePOS: vPOS,
            vPOS,
            vROT,
            bDoSpawnANI: true,
            iInstID: 0
        );
        m_vMainChar = vUnit as KQ_CharacterCtrl;
        if (m_vMainChar.OrNull() is { } vHero)
            SetUpMainHero(vHero);

        m_vCamera3D.OrNull()?.SetCamTarget(m_vMainChar);
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.AddGuildMembership();
    }

    public override void Redraw()
    {
        base.Redraw();
        ResetGuildInfo();
    }

    /// <summary>Shows the player's guild on the name plate of their hero.</summary>
    public virtual void ResetGuildInfo()
    {
        if (m_vMainChar.OrNull() is not { } vHero || vHero.m_vDynamicGaugeCtrl.OrNull() is not { } vPlate)
            return;

        CopyGuildOfAccount(vHero);

        // Only the town shows the league of a guild.
        var eLeague = this is KQ_SquareUI ? Account.a_vGuild?.a_eLeague : null;
        vPlate.ResetGuildInfo(
            vHero.m_strGuildName,
            vHero.m_iGuildSymbolID,
            eLeague ?? KQ_GuildLeague.None,
            isShown: true
        );
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitNetstick();
        Input.HeroScreen = this;
        if (a_bUseNET)
            PreloadHeroModels();
    }

    protected override void OnFrame()
    {
        m_vNetstick.OnUPDATE(this, m_vMainChar);
        base.OnFrame();
    }

    protected override void OnLateFrame()
    {
        m_vNetstick.OnLateUPDATE(m_vMainChar);
        base.OnLateFrame();

        // PERF: created once, so that a frame allocates nothing.
        m_vSendPackets ??= SendListPacket;
        AtEndOfFrame(m_vSendPackets);
    }

    private static void CopyGuildOfAccount(KQ_CharacterCtrl vHero)
    {
        var vGuild = Account.a_vGuild;
        vHero.m_strGuildName = vGuild?.a_strGuildName ?? "";
        vHero.m_iGuildSymbolID = vGuild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol;
    }

    /// <summary>
    /// Gives the hero the name and the guild of the player, connects it with the stick, adds it to the scene and shows
    /// its name plate.
    /// </summary>
    private void SetUpMainHero(KQ_CharacterCtrl vHero)
    {
        vHero.m_lUnitID = Account.a_lSerialNO;
        vHero.m_eTriggerUnitTYPE = KQ_TriggerUnitType.Main;
        vHero.a_eNetHostTYPE = KQ_NetOBJType.Char;
        vHero.m_strNickName = Account.a_strNickName;
        vHero.ResetNetstick(m_vNetstick);
        vHero.ResetHostID();
        CopyGuildOfAccount(vHero);
        RegCHAR(vHero, lHostID: 0, bMercenarySkill: true);
        if (vHero.m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
            InitPlateOfMainHero(vHero, vPlate);

        Mode.OnHeroMade(vHero);

        // Allows the hero's animations to start cutscenes.
        vHero.a_vCutsceneCtrl.OrNull()?.ResetUseAnimEvent(bUse: true);
    }

    /// <summary>Fills the name plate of the player's hero, or removes it if the mode doesn't show it.</summary>
    private void InitPlateOfMainHero(KQ_CharacterCtrl vHero, KQ_DynamicGaugeCtrl vPlate)
    {
        vPlate.a_strNickname = vHero.m_strNickName;
        vPlate.a_eStageTyep = a_eStageType;
        ResetGuildInfo();
        var isPlateShown = this is KQ_SquareUI || Mode.ShowsOwnPlate;
        if (!isPlateShown)
        {
            // The callback destroys the plate.
            vPlate.ExeuteDeleteDelegate();
            vHero.m_vDynamicGaugeCtrl = null;
            return;
        }

        HideTeamMarkIfUnused(vPlate);
        ShowTeam(vHero);
        var strTitle = GetTitle(vHero);
        vPlate.ResetMercenaryTitle(ShowsTitles ? strTitle : "");
    }
}
