using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class MailScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_kind_of_mail_can_be_claimed_from_its_tab()
    {
        var ada = scenario.StartInTown("Ada");
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        var (goldBefore, stones) = (ada.Account.a_lGold, ada.Account.GetResources(ice_halcon));
        ada.Tap("mail");
        ada.WaitForText("Health Potion ×5");
        ada.Picture("gifts");
        scenario.Advance(TimeSpan.FromMinutes(3));
        ada.WaitFor(() => !ada.Shows("Health Potion ×5"));

        ada.Tap("collectAll");
        ada.WaitForText("22,345 gold");
        ada.Picture("collected");
        ada.Press(Key.Enter);
        Assert.Equal(goldBefore + 22_345, ada.Account.a_lGold);

        ada.WaitAndTap("goods");
        ada.Picture("goods");
        int pieces = ada.Account.GetCharacterDB()!.a_vITEMs.Count;
        ada.TapInRow(Named(201001), "collect");
        ada.WaitFor(() => ada.Town.a_vShopResultCTRL.OrNull()?.a_eCurrentCardState == KQ_CardCurrentState.arrive);
        ada.Back();
        ada.Wait(2);
        ada.Back();
        ada.WaitFor(() => ada.CanTap("goods") && !ada.Shows(Named(201001)));
        Assert.Equal(pieces + 1, ada.Account.GetCharacterDB()!.a_vITEMs.Count);

        ada.TapInRow(Named(201010), "collect");
        ada.Picture("bundle");
        ada.Tap(ada.Widget("iceChoice").Find<TouchArea>()!.Owner);
        ada.Wait(0.3f);
        ada.Press(Key.Enter);
        ada.WaitAndTap("confirm");
        ada.WaitFor(() => ada.Account.GetResources(ice_halcon) == stones + 20);
        ada.AssertInSync();

        string Named(int id) => ada.Ask(() => Localization.Get(KQ_ShopMGR.a_inst.GetShopData(id)!.a_strName));
    }

    [Fact]
    public void Claiming_all_mail_goes_on_to_the_next_tab()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
            foreach (var gift in new[] { hp_potion, thunder_halcon, arena_key, gold_boost })
                ledger.SendMail(new Mail("text_key_mail_gift", gift, 20));
        });
        ada.Tap("mail");
        for (int tab = 0; tab < 3; tab++)
        {
            ada.WaitAndTap("collectAll");
            ada.Idle().Picture($"from_tab_{tab}");
        }

        Assert.Empty(KQ_MailMGR.a_inst.a_vMail);
    }

    [Fact]
    public void Mail_with_gear_shows_the_name_of_the_item()
    {
        KQ_ItemData? held = null;
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            var gear = hero.Record.a_vITEMs.OfType<KQ_GearItem>().First();
            held = gear.a_vItemData;
            ledger.SendMail(Mail.WithItem(Items.CreateItem(held!, KQ_ItemGradeType.rare)));
        });
        ada.Tap("mail");
        ada.WaitAndTap("goods");
        ada.WaitForText($"{Localization.Get(held!.a_strNameKey)} ×1");
        ada.Picture("gear");
    }

    [Fact]
    public void New_mail_appears_in_the_open_mailbox()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
            Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail)
        );
        long account = ada.Account.a_lSerialNO;
        ada.Tap("mail");
        ada.WaitForText("No mail in this tab.");
        for (int number = 1; number <= 3; number++)
        {
            scenario.InService(service =>
                new Ledger(service, account, "scenario").SendMailAndNotify(
                    new Mail("text_key_mail_friendship", gold, 7)
                )
            );
            ada.WaitFor(() => ada.Town.a_vLetterBoxCTRL!.m_vGrid.Count == number);
        }
    }

    [Fact]
    public void Three_hundred_mails_are_claimed_in_one_request_and_only_mail_that_does_not_fit_stays()
    {
        var ada = scenario.StartInTown("Ada", 5, prepare: (hero, ledger) =>
        {
            Mailbox.GetMails(hero.Service, hero.Account).ForEach(ledger.DeleteMail);
            ledger.Pay(hp_potion, ledger.RemainingCapacityOf(hp_potion));
            for (int count = 0; count < 300; count++)
                ledger.SendMail(new Mail("text_key_mail_gift", count == 7 ? hp_potion : gold, 1));
        });
        long before = ada.Account.a_lGold;
        ada.Tap("mail");
        ada.WaitForText("300 / 300");
        ada.Wait(0.5f);
        Assert.Equal(0, ada.BytesOfFrames(60));
        ada.Tap("collectAll");
        ada.WaitForText("stays in your mail");
        Assert.Equal((before + 299, 1), (ada.Account.a_lGold, scenario.Faults.CountOf(KQ_API.kq_mail_getreward)));
        Assert.True(ada.Shows("1 / 300"));
    }

    [Fact]
    public void Reaching_level_10_sends_a_gift_by_mail_and_shows_a_hint()
    {
        var ada = scenario.StartInTown("Ada", 9, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(9)!.a_lTotalEXP - hero.Experience - 1)
        );
        ada.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown);
        ada.WaitForText("You got a gift for levelling up");
        ada.Picture("hint");
        ada.SettleInTown().Tap("mail");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vLetterBoxCTRL.Exists());
        ada.Wait(0.3f);
        ada.ScrollToRow("For reaching level 10");
    }

    [Theory]
    [InlineData("accept", KQ_API.kq_mail_getreward, "text_key_ui_send_gold_msg_05")]
    [InlineData("return", KQ_API.kq_send_gold, "text_key_ui_send_gold_msg_07")]
    public void Gold_accepted_or_returned_with_a_lost_reply_is_gone_after_the_account_reloads(
        string button,
        KQ_API call,
        string question
    )
    {
        var (ada, bo) = (scenario.StartInTown("Ada"), scenario.StartInTown("Bo"));
        var (from, to) = (ada.Account.a_lSerialNO, bo.Account.a_lSerialNO);
        scenario.InService(service =>
            new Ledger(service, to, "scenario").SendMailAndNotify(
                new Mail("text_key_ui_send_gold_basic_msg", gold, 10_000)
                {
                    Type = KQ_MailType.Exchange_FeePayment,
                    Sender = from,
                }
            )
        );
        bo.Tap("mail");
        bo.WaitAndTap("trades");
        bo.TapInRow("10,000 gold", "collect");
        bo.WaitFor(() => bo.CanTap(button));
        bo.LoseAnswer(scenario.Faults, call, () =>
        {
            bo.Tap(button);
            bo.Answer(question, "text_key_ui_yes");
        });
        bo.LoadAgain().SettleInTown().Tap("mail");
        bo.WaitAndTap("trades");
        bo.WaitForText("No mail in this tab.");
    }

    [Fact]
    public void Sent_gold_can_be_accepted_or_returned_and_either_player_can_pay_the_fee()
    {
        var (ada, bo) = (scenario.StartInTown("Ada", 30), scenario.StartInTown("Bo", 30));
        var before = (Ada: Wealth(ada), Bo: Wealth(bo));
        bo.Ask(() => KQ_MailMGR.a_inst.a_bNewMail = false);
        ada.Tap("mail");
        Send(steps: 2, hePays: true);
        bo.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);
        Send(steps: 1, hePays: false);

        bo.Tap("mail");
        bo.WaitAndTap("trades");
        bo.Picture("trades");
        bo.TapInRow("20,000 gold", "collect");
        bo.Picture("receipt");
        bo.Tap("accept");
        bo.Answer("text_key_ui_send_gold_msg_06", "text_key_ui_yes");
        bo.WaitFor(() => bo.CanTap("trades"));
        bo.TapInRow("10,000 gold", "collect");
        bo.WaitAndTap("return");
        bo.Answer("text_key_ui_send_gold_msg_07", "text_key_ui_yes").WaitForText("No mail in this tab.");

        scenario.Service.Restart();
        ada = scenario.Restart(ada).ReturnToTown();
        ada.Tap("mail");
        ada.WaitAndTap("trades");
        ada.TapInRow("Your gold was returned", "collect");
        ada.WaitForText("No mail in this tab.");
        Assert.Equal((before.Ada.Gold - 20_000, before.Ada.Odin - 10), Wealth(ada));
        Assert.Equal((before.Bo.Gold + 20_000, before.Bo.Odin - 20), Wealth(scenario.Restart(bo).ReturnToTown()));

        static (long Gold, long Odin) Wealth(Player player) => (player.Account.a_lGold, player.Account.a_lOdin);

        void Send(int steps, bool hePays)
        {
            ada.WaitAndTap("sendGold");
            ada.Wait(0.3f);
            ada.Type("Bo");
            ada.Press(Key.Enter);
            ada.WaitFor(() => ada.CanTap("choose"));
            ada.Picture("receivers");
            ada.Tap("choose");
            for (int step = 1; step < steps; step++)
                ada.WaitAndTap("more");
            if (hePays)
                ada.WaitAndTap("hePays");
            ada.Picture("amount");
            ada.Tap("send");
            ada.Answer(hePays ? "text_key_ui_send_gold_msg_02" : "text_key_ui_send_gold_msg_01", "text_key_ui_ok");
            ada.WaitFor(() => ada.Shows("on its way to Bo") && ada.CanTap("sendGold"));
        }
    }
}
