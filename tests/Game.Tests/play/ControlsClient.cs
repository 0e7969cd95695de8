namespace Orvane.Game.Tests;

/// <summary>
/// A client in a stage with the real stick, action buttons and potion button. The hero does not react to them, so a
/// test sees only what the controls themselves do.
/// </summary>
public sealed class ControlsClient : GameClient
{
    public ControlsClient(bool hasFixedStick = false)
    {
        TestTables.Load();
        SampleGame.Begin();
        KQ_ResMGR.a_inst.a_ControllerFixed = hasFixedStick;
        AddLayouts(("scenes/quiet", """<scene base="plain"><QuietStage /></scene>"""));
        Scenes.Load("quiet");
        Step(2);
    }

    public QuietStage Stage => (QuietStage)KQ_UIBase.a_vCurrentUI!;

    public KQ_JoystickCtrl Stick => Stage.a_vJoystickCtrl!;

    public QuietHero Hero => (QuietHero)Stage.a_vMainChar!;

    /// <summary>Presses a key without releasing it.</summary>
    public void Hold(Key key)
    {
        InputQueue.KeyDown(key);
        Step();
    }
}

/// <summary>A hero with 100,000 health who does nothing.</summary>
public sealed class QuietHero : KQ_CharacterCtrl
{
    public const int FullHealth = 100_000;

    /// <summary>The skill that the hero seems to be using, or null.</summary>
    public KQ_SkillBase? Skill { get; set; }

    public int MissingHealth
    {
        get => FullHealth - a_iHP;
        set => a_iHP = FullHealth - value;
    }

    public override KQ_SkillBase? a_vActiveSkill => Skill;

    public override void ResetSTATs() => m_iHP = m_iMaxHP = FullHealth;

    public override void OnUPDATE() { }

    /// <summary>Starts the cooldown of the dodge.</summary>
    public void StartDodgeCooldown() => m_fDodgeTime = KQ_Constant.a_fDodgeDelay;
}

public sealed class QuietStage : KQ_PlayUI
{
    /// <summary>Value of the table for stages in which potions can be used as often as the player likes.</summary>
    public const byte NoLimit = 255;

    /// <summary>What the client has sent to the room about hits and potions.</summary>
    public List<CS_DEFEND_REQ> Requests { get; } = [];

    public override void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) => Requests.Add(vRecord);

    /// <summary>Adds the potion button as it is in a stage with these rules.</summary>
    /// <param name="owned">Number of potions that the account has.</param>
    /// <param name="type">The mode of the stage.</param>
    /// <param name="allowedUses">Uses until the potions have to recharge, or <see cref="NoLimit"/>.</param>
    /// <param name="rechargeSeconds">0 for potions that never recharge, -1 for potions without any cooldown.</param>
    /// <param name="isShared">True if other players take part.</param>
    public KQ_PotionCtrl AddPotion(
        int owned,
        KQ_StageType type = KQ_StageType.mission,
        byte allowedUses = NoLimit,
        float rechargeSeconds = 0,
        bool isShared = false
    )
    {
        var row = TestTables.CreateRow<KQ_StageData>(
            $"btType={(int)type} btPotion={allowedUses} fPotionTime={rechargeSeconds} btUseNET={(isShared ? 1 : 0)}"
        );
        var potion = AddItem<KQ_PotionCtrl>(KQ_PotionCtrl.Template, vParent: null)!;
        a_vStageDB = KQ_StageDB.CreateStageDB<KQ_StageDB>(row);
        a_vGamePanel = Owner.Add(new KQ_GamePanelCtrl { m_vPotionCtrl = potion });
        potion.a_iHavePotion = owned;
        potion.ResetCTRL(row, m_vMainChar);
        return potion;
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        m_vMainChar = new SceneObject("hero").Add(new QuietHero { m_eUnitTYPE = KQ_UnitType.Char, m_lUnitID = 77 });
        m_vMainChar.ResetDB(SampleGame.Account.GetCharacterDB(), vSpawn: null, default, default, default, 0, 0);
        m_vMainChar.RegUNIT(0);
        m_vNetstick.ResetJoystickCtrl(AddItem<KQ_JoystickCtrl>(KQ_Constant.m_strJoystickUI, vParent: null));
        for (var slot = KQ_SkillSLOT.basic_attack; slot < KQ_SkillSLOT.count; slot++)
            a_vJoystickCtrl!.ResetSKILL(slot, m_vMainChar.a_vCharacterDB!.a_vSkillSLOTs[(int)slot]);
    }
}
