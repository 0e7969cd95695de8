using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the skill screen. Each of its lists has two skills, such as "takedown/first" and "takedown/second", of which
/// the hero can equip one. The buttons "learnGold", "learnOdin", "raiseGold" and "raiseOdin" learn the selected skill
/// or level it up.
/// </summary>
public sealed class SkillScenarios : IDisposable
{
    // Ids of skills.
    private const int Earthsplitter = 100011;
    private const int MeteorSlam = 100021;
    private const int Whirlwind = 100022;
    private const int Execution = 100031;
    private const int PassiveAttack = 900001;
    private const int PassiveDefence = 900003;
    private const int PassiveHealth = 900005;

    private readonly Scenario scenario = new();
    private Player player = null!;

    private KQ_CharacterDB Character => player.Account.GetCharacterDB()!;

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Learned_levelled_and_equipped_skills_are_paid_for_and_survive_a_restart()
    {
        Open(level: 12, gold: 100_000, odin: 500);
        player.Picture("active");

        // Odin is only for levels that the hero can't buy with gold yet.
        Assert.False(player.CanTap("raiseOdin/button"));

        // Learn a skill for gold.
        player.Tap("takedown/second");
        player.Picture("unlearned");
        Assert.NotNull(player.Find("takedown/second/lock"));
        Buy("learnGold", gold, DataOf(MeteorSlam).a_iUseGoldLearn);
        Assert.Null(player.Find("takedown/second/lock"));
        Assert.Null(player.Find("skillsNew"));

        // Its next level requires a higher hero level. Therefore the mark disappears, and only odin can buy the level.
        Assert.Null(player.Find("takedown/second/mark"));
        Assert.False(player.CanTap("raiseGold/button"));

        // Level up its second stat for odin. The first time, the player cancels.
        player.Tap("stat2/button");
        string promisedStat = player.TextOf("detail/next");
        player.Tap("raiseOdin/button");
        player.TapButton("text_key_ui_cancel");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_skill_statup));
        Buy("raiseOdin", odin, DataOf(MeteorSlam).getCostOdin(iLevel: 1), confirm: true);
        Assert.Equal(promisedStat, player.TextOf("detail/now"));

        // Equip it instead of the first skill of the list.
        TapAndWait("equip");
        player.Picture("equipped");
        Assert.Null(player.Find("takedown/first/equipped"));

        // Learn a skill for odin, because the hero's level is too low for gold.
        player.Tap("airborne/second");
        player.Picture("early");
        Buy("learnOdin", odin, DataOf(Whirlwind).a_iUseOdinLearn);

        // Learn and level up a skill that follows another one. Without such a skill, none is selected.
        player.Tap("linkedTab");
        player.WaitForText(Localization.Get("text_key_ui_skill_choose"));
        player.Picture("linked_none");
        player.WaitAndTap("afterTakedown/first");
        Buy("learnGold", gold, DataOf(Execution).a_iUseGoldLearn);
        Buy("raiseGold", gold, DataOf(Execution).getCostGold(iLevel: 1));

        // The same button equips it, takes it off and equips it again.
        TapAndWait("equip");
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));
        TapAndWait("equip");
        Assert.Null(player.Find("afterTakedown/first/equipped"));
        TapAndWait("equip");
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));
        player.Picture("linked");
        player.AssertInSync();

        player = scenario.Restart(player);
        player.WaitForSignIn();
        // The player has levelled up only the second of the three stats.
        Assert.Equal([1, 2, 1], SkillOf(MeteorSlam).a_iSkillLevel!);
        Assert.True(SkillOf(MeteorSlam).a_IsEquip);
        Assert.False(SkillOf(Earthsplitter).a_IsEquip);
        Assert.Equal(MeteorSlam, Character.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!.a_iID);
        Assert.Equal(Execution, Character.GetLinkedSkill(KQ_LinkedSkillSLOT.Linkedskill_Takedown)!.a_iID);

        // In a stage, the button for the skill shows its picture.
        player.GoTo("ui_scene_stage").EnterStage(StageIds.Intro);
        string? icon = DataOf(MeteorSlam).a_strIconSprite;
        player.WaitFor(() => player.Stage.a_vJoystickCtrl != null);
        var skillButton = player.Stage.a_vJoystickCtrl!.m_vButton![1]!.Owner;
        player.WaitFor(() => skillButton.FindAll<Sprite>().Exists(sprite => sprite.SpriteName == icon));
    }

    [Fact]
    public void Learning_passive_skills_raises_the_heros_stats_and_clears_the_new_marks()
    {
        Open(level: 2, gold: 10_000, odin: 500);

        // The hero can learn a passive skill, but no active one. Marks point to it.
        Assert.True(KQ_UIBase.a_bHasNewSKILL);
        Assert.NotNull(player.Find("passiveMark"));
        Assert.Null(player.Find("activeMark"));

        player.Tap("passiveTab");
        player.Wait(0.5f);

        // The hero's level is high enough to learn the first skill for gold, but not the others.
        int oldAttack = Character.GetSTAT(KQ_StatType.AP);
        TapPassiveSkill(KQ_StatType.AP);
        Buy("learnGold", gold, DataOf(PassiveAttack).a_iUseGoldLearn);
        Buy("raiseOdin", odin, DataOf(PassiveAttack).getCostOdin(iLevel: 1), confirm: true);
        Assert.Equal(oldAttack + BonusAtLevel2(PassiveAttack), Character.GetSTAT(KQ_StatType.AP));

        int oldDefence = Character.GetSTAT(KQ_StatType.DP);
        TapPassiveSkill(KQ_StatType.DP);
        Buy("learnOdin", odin, DataOf(PassiveDefence).a_iUseOdinLearn, confirm: true);
        Buy("raiseOdin", odin, DataOf(PassiveDefence).getCostOdin(iLevel: 1), confirm: true);
        Assert.Equal(oldDefence + BonusAtLevel2(PassiveDefence), Character.GetSTAT(KQ_StatType.DP));

        int oldHealth = Character.GetSTAT(KQ_StatType.HP);
        TapPassiveSkill(KQ_StatType.HP);
        Buy("learnOdin", odin, DataOf(PassiveHealth).a_iUseOdinLearn, confirm: true);
        Buy("raiseOdin", odin, DataOf(PassiveHealth).getCostOdin(iLevel: 1), confirm: true);
        Assert.Equal(oldHealth + BonusAtLevel2(PassiveHealth), Character.GetSTAT(KQ_StatType.HP));

        player.Picture("passive");
        Assert.Null(player.Find("passiveMark"));
        Assert.False(KQ_UIBase.a_bHasNewSKILL);
        player.AssertInSync();

        int BonusAtLevel2(int skill) => SkillOf(skill).GetValueAtLevel(iIndex: 0, iLevel: 2);
    }

    [Fact]
    public void The_gamepad_focus_moves_from_learning_a_skill_to_equipping_it()
    {
        // Select a skill that the hero has not learned yet.
        Open(level: 12, gold: 100_000, odin: 0);
        player.Tap("takedown/second");

        // Learn the skill. Then the next press equips it.
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.Equal("equip", player.FocusedControl?.Name);
        PressA();
        Assert.NotNull(player.Find("takedown/second/equipped"));

        // The button is disabled now, but keeps the focus, so that repeated presses buy nothing.
        Assert.Equal("equip", player.FocusedControl?.Name);
    }

    [Fact]
    public void The_gamepad_focus_moves_from_equipping_a_linked_skill_to_levelling_it_up()
    {
        // Select a linked skill, which follows another skill. The hero has not learned it yet.
        Open(level: 12, gold: 100_000, odin: 0);
        player.Tap("linkedTab");
        player.WaitAndTap("afterTakedown/first");

        // Learn the skill, and equip it with the next press.
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.Equal("equip", player.FocusedControl?.Name);
        PressA();
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));
        Assert.Equal(player.Widget("raiseGold/button"), player.FocusedControl);
    }

    [Fact]
    public void The_focus_never_moves_by_itself_to_the_button_that_levels_up_for_odin()
    {
        Open(level: 2, gold: 10_000, odin: 500);

        // Level up a skill until only odin can buy the next level.
        player.FocusedControl = player.Widget("raiseGold/button");
        while (player.CanTap("raiseGold/button"))
            PressA();

        // The focus stays on the button for gold, although only the one for odin is enabled.
        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);

        // Learn a passive skill. Only odin can buy its next level.
        player.Tap("passiveTab");
        player.Wait(0.5f);
        TapPassiveSkill(KQ_StatType.AP);
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);
    }

    [Fact]
    public void Missing_gold_or_Odin_for_a_skill_is_reported_and_the_player_can_stay_on_the_screen()
    {
        Open(level: 12, gold: 0, odin: 0);
        player.Tap("raiseGold/button");
        player.WaitForBox("text_key_ui_gold_shortage").Picture("no_gold");
        player.Back();

        // The question whether to go to the shop can be closed with Escape or with its own button.
        player.WaitAndTap("airborne/second");
        player.Tap("learnOdin/button");
        player.WaitForBox("text_key_ui_odin_shortage").Back();
        player.WaitAndTap("learnOdin/button");
        player.Answer("text_key_ui_odin_shortage", "text_key_ui_cancel");

        Assert.IsType<KQ_SkillUI>(KQ_UIBase.a_vCurrentUI);
        Assert.False(SkillOf(Whirlwind).a_IsLearning);
        player.AssertInSync();
    }

    [Fact]
    public void A_refused_level_up_says_why_and_changes_nothing()
    {
        Open(level: 12, gold: 100_000, odin: 0);

        // In the service, the skill already has the highest level.
        int maxLevel = SkillOf(Earthsplitter).GetMaximumLevel();
        scenario.InService(service =>
            service.Db.Execute($"UPDATE skill SET level0 = {maxLevel} WHERE skill_id = {Earthsplitter}")
        );
        player.Tap("raiseGold/button");
        player.WaitForBox("text_key_ui_max_level_info");

        // The skill keeps its level in the game, and the player can go on without a reload.
        Assert.True(player.Account.IsSyncAPI());
        Assert.Equal(1, SkillOf(Earthsplitter).GetSkillLevel(iIndex: 0));
    }

    [Fact]
    public void Players_with_too_little_Odin_are_not_asked_to_spend_it()
    {
        Open(level: 2, gold: 10_000, odin: 0);

        // Level up a skill until only odin can buy the next level.
        while (player.CanTap("raiseGold/button"))
            TapAndWait("raiseGold/button");

        // The game says at once that odin is missing, and doesn't ask whether to spend it.
        player.Tap("raiseOdin/button");
        player.WaitForBox("text_key_ui_odin_shortage");
    }

    [Fact]
    public void The_service_checks_skill_prices_and_level_requirements_itself()
    {
        Open(level: 12, gold: 100_000, odin: 0);

        // In a tutorial, the first level-up is free. The game may claim that, but only once.
        Assert.Equal(0, GoldSpentOnLevelUp());
        Assert.Equal(DataOf(Earthsplitter).getCostGold(iLevel: 2), GoldSpentOnLevelUp());

        // The next level needs a hero of level 13. So the service refuses it, and the game must load the account again.
        Assert.Equal(0, GoldSpentOnLevelUp());
        Assert.Equal(3, SkillOf(Earthsplitter).GetSkillLevel(iIndex: 0));
        Assert.False(player.Account.IsSyncAPI());

        long GoldSpentOnLevelUp()
        {
            long oldGold = player.Account.a_lGold;
            player.Run(
                player.Account.DoAPI_SKILL_STATUP(
                    SkillOf(Earthsplitter),
                    btStatIndex: 0,
                    KQ_AccountCtrl.PayGold,
                    bTutorial: true
                )
            );
            return oldGold - player.Account.a_lGold;
        }
    }

    private KQ_CharSkillBase SkillOf(int id) => Character.a_dicSKILLs[id];

    private KQ_CharSkillData DataOf(int id) => SkillOf(id).a_vCharSkillData!;

    private void Open(int level, long gold, long odin)
    {
        // Start the hero at level 1 and add experience, because veterans have already learned all skills.
        player = scenario.StartHero("ui_scene_stage", gold: gold, prepare: (hero, ledger) =>
        {
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(level - 1)!.a_lTotalEXP);
            hero.SetAmount(KQ_ResourceType.odin, odin);
        });
        player.WaitAndTap("prepareClose");
        player.Wait(1);
        player.Press(Key.K);
        player.WaitFor(() => player.CanTap("linkedTab"));
        player.Wait(0.5f);
    }

    /// <summary>Selects the passive skill that raises this stat.</summary>
    private void TapPassiveSkill(KQ_StatType stat)
    {
        var rows = Scenes.Find<KQ_SkillComponent_Passive>()!.Owner.FindAll<KQ_SkillTabItemPassiveCtrl>();
        player.Tap(rows.Single(row => row.m_vNAME.Key == KQ_FormulaData.GetStatTypename(stat)).Owner);
    }

    private void PressA()
    {
        player.Press(Key.PadSouth);
        player.Wait(1.5f);
    }

    /// <summary>Presses a button that shows a price, and checks that the player pays exactly this price.</summary>
    private void Buy(string button, KQ_ResourceType currency, long price, bool confirm = false)
    {
        Assert.Equal($"{price:N0}", player.TextOf($"{button}/amount"));
        long oldAmount = player.Account.GetResources(currency);
        TapAndWait($"{button}/button", confirm);
        Assert.Equal(oldAmount - price, player.Account.GetResources(currency));
    }

    private void TapAndWait(string button, bool confirm = false)
    {
        player.WaitAndTap(button);
        if (confirm)
            player.TapButton("text_key_ui_ok");
        player.Step(2);
        player.WaitFor(() => player.Account.IsSyncAPI() && !KQ_UIBase.a_vCurrentUI!.a_bShowsPopup);
        player.Step(2);
    }
}
