namespace Orvane.Game;

/// <summary>
/// The controller of a scene that can be shared with other players: it has the player's character and the stick.
/// </summary>
public partial class KQ_UIBaseMMO : KQ_UIBaseEx
{
    /// <summary>Run when the game starts.</summary>
    public Callback?[]? m_vOnStartGame;

    protected readonly KQ_Netstick m_vNetstick = new();
    protected KQ_CharacterCtrl? m_vMainChar;

    /// <summary>The characters that this client plays as bots.</summary>
    protected KQ_CharacterCtrl?[]? m_vCharacterBOTs;

    /// <summary>Whoever comes into a battle that is under way can't be struck for a moment.</summary>
    protected bool SparesNewcomers => Mode.JoinsRunningBattle || Mode is PlunderMode;

    /// <summary>The player's own character.</summary>
    public KQ_CharacterCtrl? a_vMainChar => m_vMainChar;

    public KQ_Netstick a_vNetstick => m_vNetstick;

    /// <summary>The stick, once it has been made.</summary>
    public KQ_JoystickCtrl? a_vJoystickCtrl => m_vNetstick.a_vJoystickCtrl;

    public KQ_CharacterCtrl? GetBotChar(int iIndex) => m_vCharacterBOTs.At(iIndex);

    /// <summary>The answer to a search for an opponent that was started from within a stage.</summary>
    public virtual void ArenaMatchResult(CS_PVP_ACK vMSG) { }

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

    public void LockGameUIs(bool bShow) => ShowGameUIs(bShow);

    public virtual void OnStartGame()
    {
        ExecDelegates(m_vOnStartGame);
        m_vMainChar.OrNull()?.m_vDynamicGaugeCtrl.OrNull()?.ResetPosition(m_vMainChar);
    }

    /// <summary>A scene without a place for the game's widgets has no stick.</summary>
    public virtual void InitNetstick()
    {
        if (m_vGameUIs.Exists() && AddDynamicUI(KQ_Constant.m_strJoystickUI, m_vGameUIs).OrNull() is { } vWidget)
        {
            m_vNetstick.ResetJoystickCtrl(vWidget.Find<KQ_JoystickCtrl>(alsoInactive: true));
            m_vNetstick.ResetCamera(m_vCamera3D);
        }
    }

    public virtual void InitMainChar(Vector3 vPOS, Vector3 vROT)
    {
        var vAccount = Account;
        m_vCharacterBOTs = null;
        m_vMainChar =
            CreateUnit(vAccount.GetCharacterDB(), null, KQ_UnitType.Char, vPOS, vPOS, vROT, true, 0)
            as KQ_CharacterCtrl;
        if (m_vMainChar.OrNull() is { } vChar)
        {
            vChar.m_lUnitID = vAccount.a_lSerialNO;
            vChar.m_eTriggerUnitTYPE = KQ_TriggerUnitType.Main;
            vChar.a_eNetHostTYPE = KQ_NetOBJType.Char;
            vChar.m_strNickName = vAccount.a_strNickName;
            vChar.ResetNetstick(m_vNetstick);
            vChar.ResetHostID();
            TakeGuild(vChar);
            RegCHAR(vChar, 0, true);
            if (vChar.m_vDynamicGaugeCtrl.OrNull() is { } vPlate)
                InitMainPlate(vChar, vPlate);

            Mode.OnHeroMade(vChar);
            vChar.a_vCutsceneCtrl.OrNull()?.ResetUseAnimEvent(true);
        }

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

    /// <summary>Shows the account's guild over the main character.</summary>
    public virtual void ResetGuildInfo()
    {
        if (m_vMainChar.OrNull() is not { } vChar || vChar.m_vDynamicGaugeCtrl.OrNull() is not { } vPlate)
            return;

        var vGuild = TakeGuild(vChar);
        var eLeague = this is KQ_SquareUI ? vGuild?.a_eLeague ?? KQ_GuildLeague.None : KQ_GuildLeague.None;
        vPlate.ResetGuildInfo(vChar.m_strGuildName, vChar.m_iGuildSymbolID, eLeague, ShowsGuildOf(vChar));
    }

    /// <summary>In a fight one's own side stands close together, and its guilds would cover what it fights.</summary>
    protected bool ShowsGuildOf(KQ_CharacterCtrl vChar) =>
        this is KQ_SquareUI || (vChar != m_vMainChar && vChar.a_eRelationType == KQ_RelationType.enemy);

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitNetstick();
        if (a_bUseNET)
            ExpectEntrants();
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
        AtEndOfFrame(m_vSendListPacket ??= SendListPacket);
    }

    private static KQ_Guild? TakeGuild(KQ_CharacterCtrl vChar)
    {
        var vGuild = Account.a_vGuild;
        (vChar.m_strGuildName, vChar.m_iGuildSymbolID) = (vGuild?.a_strGuildName ?? "", vGuild?.a_iSymbolID ?? -1);
        return vGuild;
    }

    private void InitMainPlate(KQ_CharacterCtrl vChar, KQ_DynamicGaugeCtrl vPlate)
    {
        vPlate.a_strNickname = vChar.m_strNickName;
        vPlate.a_eStageTyep = a_eStageType;
        ResetGuildInfo();
        if (this is not KQ_SquareUI && !Mode.ShowsOwnPlate)
        {
            vPlate.ExeuteDeleteDelegate();
            vChar.m_vDynamicGaugeCtrl = null;
            return;
        }

        UseTeamMark(vPlate);
        ShowTeam(vChar);
        var bChange = true;
        var strTitle = vChar.a_vCharacterDB?.GetCurrentTitle(ref bChange, null) ?? "";
        vPlate.ResetMercenaryTitle(this is KQ_SquareUI or KQ_PlayUI { a_bIsField: true } ? strTitle : "");
    }
}
