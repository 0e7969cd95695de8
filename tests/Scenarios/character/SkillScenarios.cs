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
    public void A_learned_and_equipped_skill_is_kept_after_a_restart_and_has_a_button_in_stages()
    {
        OpenSkillScreen(level: 12, gold: 100_000, odin: 500);
        player.Picture("active");
        LearnMeteorSlamForGold();
        LevelUpSecondStatForOdin(MeteorSlam);

        // Equip it instead of the first skill of the list, which is Earthsplitter.
        TapAndWait("equip");
        player.Picture("equipped");
        Assert.Null(player.Find("takedown/first/equipped"));

        LearnWhirlwindForOdin();
        player.AssertSameDataAsService();

        // Restart the game. The hero still has the skill, with level 2 for the second of its three stats.
        player = scenario.RestartGame(player);
        player.WaitForSignIn();
        Assert.Equal(MeteorSlam, Character.GetSKILL(KQ_SkillSLOT.skill_TakeDown)!.a_iID);
        Assert.Equal([1, 2, 1], SkillOf(MeteorSlam).a_iSkillLevel!);
        Assert.True(SkillOf(MeteorSlam).a_IsEquip);
        Assert.False(SkillOf(Earthsplitter).a_IsEquip);

        // In a stage, a button shows the picture of the skill.
        player.GoTo("ui_scene_stage").EnterStage(StageIds.Intro);
        WaitForButtonWithPictureOf(MeteorSlam);
    }

    /// <summary>A linked skill follows another skill, such as one that has knocked the enemy down.</summary>
    [Fact]
    public void A_linked_skill_can_be_learned_levelled_up_equipped_and_taken_off()
    {
        OpenSkillScreen(level: 12, gold: 100_000, odin: 500);

        // At first, no skill is selected.
        player.Tap("linkedTab");
        player.WaitForText(Localization.Get("text_key_ui_skill_choose"));
        player.Picture("linked_none");

        player.WaitAndTap("afterTakedown/first");
        LearnForGold(Execution);
        LevelUpForGold(Execution);

        // The same button equips the skill, takes it off and equips it again.
        TapAndWait("equip");
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));
        TapAndWait("equip");
        Assert.Null(player.Find("afterTakedown/first/equipped"));
        TapAndWait("equip");
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));

        player.Picture("linked");
        Assert.Equal(Execution, Character.GetLinkedSkill(KQ_LinkedSkillSLOT.Linkedskill_Takedown)!.a_iID);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Selecting_a_skill_highlights_the_title_of_its_list_and_the_title_selects_the_equipped_skill()
    {
        OpenSkillScreen(level: 12, gold: 0, odin: 0);
        Assert.True(IsTitleHighlighted("takedown"));
        Assert.Equal(Earthsplitter, SelectedSkill());

        // Select a skill of another list.
        player.Tap("airborne/second");
        Assert.True(IsTitleHighlighted("airborne"));
        Assert.False(IsTitleHighlighted("takedown"));
        Assert.Equal(Whirlwind, SelectedSkill());

        // Go back with the title of the first list.
        player.Tap("takedown/head");
        Assert.True(IsTitleHighlighted("takedown"));
        Assert.Equal(Earthsplitter, SelectedSkill());

        bool IsTitleHighlighted(string list) => player.Widget($"{list}/head").Get<Button>()!.Chosen;

        int SelectedSkill() => Scenes.Find<KQ_SkillComponent_Active>()!.a_vCharSkillBase!.a_iID;
    }

    [Fact]
    public void Learning_passive_skills_raises_the_heros_stats_and_clears_the_new_marks()
    {
        OpenSkillScreen(level: 2, gold: 10_000, odin: 500);

        // Marks show that the hero can learn a passive skill, but no active one.
        Assert.True(KQ_UIBase.a_bHasNewSKILL);
        Assert.NotNull(player.Find("passiveMark"));
        Assert.Null(player.Find("activeMark"));

        player.Tap("passiveTab");
        player.Wait(0.5f);

        // The hero's level is high enough to learn the first skill for gold. The others cost odin.
        AssertRaisesStat(KQ_StatType.AP, PassiveAttack, () => LearnForGold(PassiveAttack));
        AssertRaisesStat(KQ_StatType.DP, PassiveDefence, () => LearnForOdin(PassiveDefence, confirm: true));
        AssertRaisesStat(KQ_StatType.HP, PassiveHealth, () => LearnForOdin(PassiveHealth, confirm: true));

        // There is nothing left to learn.
        player.Picture("passive");
        Assert.Null(player.Find("passiveMark"));
        Assert.False(KQ_UIBase.a_bHasNewSKILL);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void The_gamepad_focus_moves_from_learning_a_skill_to_equipping_it()
    {
        // Select a skill that the hero has not learned yet.
        OpenSkillScreen(level: 12, gold: 100_000, odin: 0);
        player.Tap("takedown/second");

        // Learn the skill. Then the next press equips it.
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.Equal("equip", player.FocusedControl?.Name);
        PressA();
        Assert.NotNull(player.Find("takedown/second/equipped"));

        // The hero's level is too low to level up the skill. The focus waits at the disabled button for that, so that
        // repeated presses buy nothing and don't remove the skill again.
        Assert.Equal(player.Widget("raiseGold/button"), player.FocusedControl);
        PressA();
        Assert.NotNull(player.Find("takedown/second/equipped"));
    }

    [Fact]
    public void The_gamepad_focus_moves_from_equipping_a_linked_skill_to_levelling_it_up()
    {
        // Select a linked skill that the hero has not learned yet.
        OpenSkillScreen(level: 12, gold: 100_000, odin: 0);
        player.Tap("linkedTab");
        player.WaitAndTap("afterTakedown/first");

        // Learn the skill, and equip it with the next press.
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.Equal("equip", player.FocusedControl?.Name);
        PressA();
        Assert.NotNull(player.Find("afterTakedown/first/equipped"));

        // The hero's level is high enough to level up this skill, so that is the next step.
        Assert.Equal(player.Widget("raiseGold/button"), player.FocusedControl);

        // Remove the skill again. The focus stays there, so that the next press buys no level.
        player.FocusedControl = player.Widget("equip");
        PressA();
        Assert.Null(player.Find("afterTakedown/first/equipped"));
        Assert.Equal("equip", player.FocusedControl?.Name);
    }

    /// <summary>
    /// If the hero's level is too low to level up a skill for gold, the player can do it for odin. But nobody should
    /// spend this precious currency by pressing the same key once too often.
    /// </summary>
    [Fact]
    public void The_focus_never_moves_by_itself_to_the_button_that_levels_up_for_odin()
    {
        OpenSkillScreen(level: 3, gold: 10_000, odin: 500);
        Assert.False(player.CanTap("raiseOdin/button"));

        // Level up a skill. After that, only odin can buy the next level, but the focus stays on the button for gold.
        player.FocusedControl = player.Widget("raiseGold/button");
        PressA();
        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);

        // Learn a passive skill. Again, only odin can buy the next level, but the focus moves to the button for gold.
        player.Tap("passiveTab");
        player.Wait(0.5f);
        TapPassiveSkill(KQ_StatType.AP);
        player.FocusedControl = player.Widget("learnGold/button");
        PressA();
        Assert.True(player.CanTap("raiseOdin/button"));
        Assert.Equal("raiseGold", player.FocusedControl?.Parent?.Name);
    }

    [Fact]
    public void Players_without_gold_or_odin_cannot_learn_skills_but_can_stay_on_the_screen()
    {
        OpenSkillScreen(level: 12, gold: 0, odin: 0);

        // Try to level up a skill for gold. Escape closes the message.
        player.Tap("raiseGold/button");
        player.WaitForMessageBox("text_key_ui_gold_shortage").Picture("no_gold");
        player.PressEscape();

        // Try to learn another skill for odin. The game offers to open the shop. Escape refuses that.
        player.WaitAndTap("airborne/second");
        player.Tap("learnOdin/button");
        player.WaitForMessageBox("text_key_ui_odin_shortage").PressEscape();

        // A button refuses it too.
        player.WaitAndTap("learnOdin/button");
        player.AnswerMessageBox("text_key_ui_odin_shortage", "text_key_ui_cancel");

        Assert.IsType<KQ_SkillUI>(KQ_UIBase.a_vCurrentUI);
        Assert.False(SkillOf(Whirlwind).a_IsLearning);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_refused_level_up_says_why_and_changes_nothing()
    {
        OpenSkillScreen(level: 12, gold: 100_000, odin: 0);

        // Raise the skill to the highest level without telling the game. So the game still offers to level it up.
        int maxLevel = SkillOf(Earthsplitter).GetMaximumLevel();
        scenario.InService(service =>
            service.Db.Execute($"UPDATE skill SET level0 = {maxLevel} WHERE skill_id = {Earthsplitter}")
        );
        player.Tap("raiseGold/button");
        player.WaitForMessageBox("text_key_ui_max_level_info");

        // The game has not changed the skill, and doesn't need to load the account again.
        Assert.Equal(1, SkillOf(Earthsplitter).GetSkillLevel(iIndex: 0));
        Assert.True(player.Account.IsSyncAPI());
    }

    [Fact]
    public void Players_are_always_asked_whether_to_spend_odin_on_a_level()
    {
        // A skill can also be levelled up for gold, but not by a hero of such a low level.
        OpenSkillScreen(level: 2, gold: 10_000, odin: 0);
        Assert.False(player.CanTap("raiseGold/button"));

        // The player refuses, so the skill stays as it is.
        player.Tap("raiseOdin/button");
        player.AnswerMessageBox("text_key_ui_format_skill_cost_odin", "text_key_ui_cancel");
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_skill_statup));

        // The next time, the player agrees, and only then learns that they have too little.
        player.WaitAndTap("raiseOdin/button");
        player.AnswerMessageBox("text_key_ui_format_skill_cost_odin", "text_key_ui_ok");
        player.WaitForMessageBox("text_key_ui_odin_shortage");
    }

    /// <summary>The tutorial has a free level-up. A modified game could claim to be in the tutorial again.</summary>
    [Fact]
    public void The_service_grants_only_one_free_level_up_and_checks_the_level_of_the_hero()
    {
        OpenSkillScreen(level: 12, gold: 100_000, odin: 0);

        // The level-up to level 2 is free. The next one costs what the table says.
        Assert.Equal(0, LevelUpAndGetPaidGold());
        Assert.Equal(DataOf(Earthsplitter).getCostGold(iLevel: 2), LevelUpAndGetPaidGold());

        // Level 4 needs a hero of level 13. So the service refuses it, and the game must load the account again.
        Assert.Equal(0, LevelUpAndGetPaidGold());
        Assert.Equal(3, SkillOf(Earthsplitter).GetSkillLevel(iIndex: 0));
        Assert.False(player.Account.IsSyncAPI());
    }

    private KQ_CharSkillBase SkillOf(int id) => Character.a_dicSKILLs[id];

    private KQ_CharSkillData DataOf(int id) => SkillOf(id).a_vCharSkillData!;

    private void OpenSkillScreen(int level, long gold, long odin)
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

    /// <summary>Learns Meteor Slam, the second skill of its group. Then no mark suggests to learn more.</summary>
    private void LearnMeteorSlamForGold()
    {
        player.Tap("takedown/second");
        player.Picture("unlearned");
        Assert.NotNull(player.Find("takedown/second/lock"));
        LearnForGold(MeteorSlam);
        Assert.Null(player.Find("takedown/second/lock"));

        // A mark in the menu leads players to this screen if they can learn something. Here, it is not needed.
        Assert.Null(player.Find("skillsNew"));

        // The skill's next level requires a higher hero level. So it has no mark, and only odin can buy the level.
        Assert.Null(player.Find("takedown/second/mark"));
        Assert.False(player.CanTap("raiseGold/button"));
    }

    private void LevelUpSecondStatForOdin(int skill)
    {
        player.Tap("stat2/button");
        string promisedStat = player.TextOf("detail/next");
        LevelUpForOdin(skill);
        Assert.Equal(promisedStat, player.TextOf("detail/now"));
    }

    /// <summary>Learns a skill for which the hero's level is too low. So it costs odin instead of gold.</summary>
    private void LearnWhirlwindForOdin()
    {
        player.Tap("airborne/second");
        player.Picture("early");
        LearnForOdin(Whirlwind);
    }

    private void WaitForButtonWithPictureOf(int skill)
    {
        string? icon = DataOf(skill).a_strIconSprite;
        player.WaitFor(() => player.Stage.a_vJoystickCtrl != null);
        var skillButton = player.Stage.a_vJoystickCtrl!.m_vButton![1]!.Owner;
        player.WaitFor(() => skillButton.FindAll<Sprite>().Exists(sprite => sprite.SpriteName == icon));
    }

    /// <summary>Learns a passive skill and levels it up, and checks that this raises a stat of the hero.</summary>
    private void AssertRaisesStat(KQ_StatType stat, int skill, Action learn)
    {
        int oldValue = Character.GetSTAT(stat);
        TapPassiveSkill(stat);
        learn();
        LevelUpForOdin(skill);
        Assert.Equal(oldValue + BonusAtLevel2(skill), Character.GetSTAT(stat));
    }

    /// <summary>Levels up a skill, and claims each time that the player is in the tutorial.</summary>
    private long LevelUpAndGetPaidGold()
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

    private void LearnForGold(int skill) => Buy("learnGold", gold, DataOf(skill).a_iUseGoldLearn);

    /// <param name="confirm">True for passive skills. The game asks whether to spend odin on them.</param>
    private void LearnForOdin(int skill, bool confirm = false) =>
        Buy("learnOdin", odin, DataOf(skill).a_iUseOdinLearn, confirm);

    /// <summary>Raises the selected stat of a skill from level 1 to level 2.</summary>
    private void LevelUpForGold(int skill) => Buy("raiseGold", gold, DataOf(skill).getCostGold(iLevel: 1));

    private void LevelUpForOdin(int skill) =>
        Buy("raiseOdin", odin, DataOf(skill).getCostOdin(iLevel: 1), confirm: true);

    private int BonusAtLevel2(int skill) => SkillOf(skill).GetValueAtLevel(iIndex: 0, iLevel: 2);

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
