using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests the mail window. Its tabs are gifts, items ("goods") and gold that players send each other ("trades").
/// </summary>
public sealed class MailScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Every_kind_of_mail_can_be_claimed_from_its_tab()
    {
        const int GearDraw = 201001;
        const int HalconBundle = 201010;

        // This command, which helps developers, sends one mail of each kind.
        var ada = scenario.StartInTown("Ada");
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, "mail Ada");
        long oldGold = ada.AmountOf(gold);
        long oldHalcons = ada.AmountOf(ice_halcon);

        // The potions expire after three minutes.
        ada.Tap("mail");
        ada.WaitForText("Health Potion ×5");
        ada.Picture("gifts");
        scenario.Advance(TimeSpan.FromMinutes(3));
        ada.WaitFor(() => !ada.Shows("Health Potion ×5"));

        // Claim all other gifts at once, among them 22,345 gold.
        ada.Tap("collectAll");
        ada.WaitForText("22,345 gold");
        ada.Picture("collected");
        ada.Press(Key.Enter);
        Assert.Equal(oldGold + 22_345, ada.AmountOf(gold));

        // Claim a piece of gear, and turn its card.
        ada.WaitAndTap("goods");
        ada.Picture("goods");
        int oldItemCount = ada.Account.GetCharacterDB()!.a_vITEMs.Count;
        ada.TapInRow(NameOf(GearDraw), "collect");
        ada.WaitFor(() => ada.Town.a_vShopResultCTRL.OrNull()?.a_eCurrentCardState == KQ_CardCurrentState.arrive);
        ada.Back();
        ada.Wait(2);
        ada.Back();
        ada.WaitFor(() => ada.CanTap("goods") && !ada.Shows(NameOf(GearDraw)));
        Assert.Equal(oldItemCount + 1, ada.Account.GetCharacterDB()!.a_vITEMs.Count);

        // Claim halcons, which are materials for gear, and choose their element.
        ada.TapInRow(NameOf(HalconBundle), "collect");
        ada.Picture("bundle");
        ada.Tap(ada.Widget("iceChoice").Find<TouchArea>()!.Owner);
        ada.Wait(0.3f);
        ada.Press(Key.Enter);
        ada.WaitAndTap("confirm");
        ada.WaitFor(() => ada.AmountOf(ice_halcon) == oldHalcons + 20);
        ada.AssertInSync();

        string NameOf(int shopItem) =>
            ada.Ask(() => Localization.Get(KQ_ShopMGR.a_inst.GetShopData(shopItem)!.a_strName));
    }

    [Fact]
    public void After_a_tab_has_been_claimed_the_next_one_with_mail_opens()
    {
        // These resources are in three different tabs.
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            foreach (var resource in new[] { hp_potion, thunder_halcon, arena_key, gold_boost })
                ledger.SendMail(new Mail("text_key_mail_gift", resource, 20));
        });
        ada.Tap("mail");

        // Claim everything in the open tab three times, without choosing a tab.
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
        // The mail contains another item of the same kind as one that the hero already has.
        KQ_ItemData sentItem = null!;
        var ada = scenario.StartInTown("Ada", prepare: (hero, ledger) =>
        {
            sentItem = hero.Record.a_vITEMs.OfType<KQ_GearItem>().First().a_vItemData!;
            ledger.SendMail(Mail.WithItem(Items.CreateItem(sentItem, KQ_ItemGradeType.rare)));
        });

        ada.Tap("mail");
        ada.WaitAndTap("goods");

        ada.WaitForText($"{Localization.Get(sentItem.a_strNameKey)} ×1");
        ada.Picture("gear");
    }

    [Fact]
    public void New_mail_appears_in_the_open_mailbox()
    {
        var ada = scenario.StartInTown("Ada", prepare: (hero, _) => hero.DeleteMail());
        long account = ada.Account.a_lSerialNO;
        ada.Tap("mail");
        ada.WaitForText("No mail in this tab.");

        // Each mail that the service sends appears at once.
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
        // The player can't hold any more potions, and one of the mails contains a potion.
        var ada = scenario.StartInTown("Ada", level: 5, prepare: (hero, ledger) =>
        {
            hero.DeleteMail();
            ledger.Pay(hp_potion, ledger.RemainingCapacityOf(hp_potion));
            for (int number = 1; number <= 300; number++)
                ledger.SendMail(new Mail("text_key_mail_gift", number == 8 ? hp_potion : gold, 1));
        });
        long oldGold = ada.AmountOf(gold);
        ada.Tap("mail");
        ada.WaitForText("300 / 300");
        ada.Wait(0.5f);

        // The long list needs no new memory while nothing happens.
        Assert.Equal(0, ada.BytesOfFrames(60));

        ada.Tap("collectAll");

        ada.WaitForText("stays in your mail");
        Assert.True(ada.Shows("1 / 300"));
        Assert.Equal(oldGold + 299, ada.AmountOf(gold));
        Assert.Equal(1, scenario.Faults.CountOf(KQ_API.kq_mail_getreward));
    }

    [Fact]
    public void Reaching_level_10_sends_a_gift_by_mail_and_shows_a_hint()
    {
        // The hero lacks a single point of experience.
        var ada = scenario.StartInTown("Ada", level: 9, prepare: (hero, ledger) =>
            ledger.AddExperience(hero, KQ_LevelData.GetLevelData(9)!.a_lTotalEXP - hero.Experience - 1)
        );

        // A victory brings more than that.
        ada.EnterStage(StageIds.Adventure).Fight().LeaveStage().GoTo(KQ_Constant.m_strSceneTown);

        ada.WaitForText("You got a gift for levelling up");
        ada.Picture("hint");
        ada.SettleInTown().Tap("mail");
        ada.WaitFor(() => KQ_UIBase.a_vCurrentUI!.a_vLetterBoxCTRL.Exists());
        ada.Wait(0.3f);
        ada.ScrollToRow("For reaching level 10");
    }

    /// <summary>Players can send each other gold. The receiver can also return it.</summary>
    [Theory]
    [InlineData("accept", KQ_API.kq_mail_getreward, "text_key_ui_send_gold_msg_05")]
    [InlineData("return", KQ_API.kq_send_gold, "text_key_ui_send_gold_msg_07")]
    public void Gold_accepted_or_returned_with_a_lost_reply_is_gone_after_the_account_reloads(
        string button,
        KQ_API call,
        string question
    )
    {
        var ada = scenario.StartInTown("Ada");
        var bo = scenario.StartInTown("Bo");

        // Ada has sent gold to Bo, who can accept it or return it.
        long sender = ada.Account.a_lSerialNO;
        long receiver = bo.Account.a_lSerialNO;
        scenario.InService(service =>
            new Ledger(service, receiver, "scenario").SendMailAndNotify(
                new Mail("text_key_ui_send_gold_basic_msg", gold, 10_000)
                {
                    Type = KQ_MailType.Exchange_FeePayment,
                    Sender = sender,
                }
            )
        );
        bo.Tap("mail");
        bo.WaitAndTap("trades");
        bo.TapInRow("10,000 gold", "collect");
        bo.WaitFor(() => bo.CanTap(button));

        // Bo presses one of the two buttons, but the reply of the service is lost.
        bo.LoseAnswer(scenario.Faults, call, () =>
        {
            bo.Tap(button);
            bo.Answer(question, "text_key_ui_yes");
        });

        // The service has done what Bo wanted, so the mail has disappeared.
        bo.LoadAgain().SettleInTown().Tap("mail");
        bo.WaitAndTap("trades");
        bo.WaitForText("No mail in this tab.");
    }

    /// <summary>Players can send each other gold, which costs a fee in odin.</summary>
    [Fact]
    public void Sent_gold_can_be_accepted_or_returned_and_either_player_can_pay_the_fee()
    {
        const int FeeForTenThousand = 10;
        var ada = scenario.StartInTown("Ada", level: 30);
        var bo = scenario.StartInTown("Bo", level: 30);
        long oldGoldOfAda = ada.AmountOf(gold);
        long oldOdinOfAda = ada.AmountOf(odin);
        long oldGoldOfBo = bo.AmountOf(gold);
        long oldOdinOfBo = bo.AmountOf(odin);

        // Ada sends 20,000 gold, for which Bo has to pay the fee, and 10,000 gold, for which she pays it herself.
        bo.Ask(() => KQ_MailMGR.a_inst.a_bNewMail = false);
        ada.Tap("mail");
        ChooseReceiver();
        ada.WaitAndTap("more");
        ada.WaitAndTap("hePays");
        Send("text_key_ui_send_gold_msg_02");
        bo.WaitFor(() => KQ_MailMGR.a_inst.a_bNewMail);
        ChooseReceiver();
        Send("text_key_ui_send_gold_msg_01");

        // Bo accepts the first amount, and returns the second one.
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

        // Ada gets it back by mail, also after the service and her game have restarted.
        scenario.Service.Restart();
        ada = scenario.Restart(ada).ReturnToTown();
        ada.Tap("mail");
        ada.WaitAndTap("trades");
        ada.TapInRow("Your gold was returned", "collect");
        ada.WaitForText("No mail in this tab.");

        // Only the accepted 20,000 gold are gone. Ada has paid the fee for the other amount.
        Assert.Equal(oldGoldOfAda - 20_000, ada.AmountOf(gold));
        Assert.Equal(oldOdinOfAda - FeeForTenThousand, ada.AmountOf(odin));

        // Bo has paid twice as much, because the fee grows with the amount.
        bo = scenario.Restart(bo).ReturnToTown();
        Assert.Equal(oldGoldOfBo + 20_000, bo.AmountOf(gold));
        Assert.Equal(oldOdinOfBo - 2 * FeeForTenThousand, bo.AmountOf(odin));

        // The amount begins with 10,000 gold.
        void ChooseReceiver()
        {
            ada.WaitAndTap("sendGold");
            ada.Wait(0.3f);
            ada.Type("Bo");
            ada.Press(Key.Enter);
            ada.WaitFor(() => ada.CanTap("choose"));
            ada.Picture("receivers");
            ada.Tap("choose");
        }

        void Send(string question)
        {
            ada.Picture("amount");
            ada.Tap("send");
            ada.Answer(question, "text_key_ui_ok");
            ada.WaitFor(() => ada.Shows("on its way to Bo") && ada.CanTap("sendGold"));
        }
    }
}
