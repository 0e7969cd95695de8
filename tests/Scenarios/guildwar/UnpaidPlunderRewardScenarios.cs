using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests rewards for players whose game has not reported the end of a plunder battle, for example after a crash.
/// </summary>
public sealed class UnpaidPlunderRewardScenarios : IDisposable
{
    private const string GuildName = "Nightjar";

    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// In a plunder, guild members earn halcons, which are materials for gear. The service remembers unpaid halcons in
    /// the guild's list of fighters.
    /// </summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Halcons_from_an_interrupted_plunder_are_mailed_even_after_leaving_the_guild(bool hasOtherMember)
    {
        // With another member, the guild goes on after Ada has left it. Otherwise it is deleted, and its list too.
        if (hasOtherMember)
            CreateGuildWithMaster();
        var ada = scenario.StartGuildMember("Ada", GuildName);
        long account = ada.Account.a_lSerialNO;

        // In a plunder, Ada earns ten halcons, but her game doesn't report the end of the battle.
        scenario.AdvanceClockTo(18);
        AddUnpaidHalcons(ada, amount: 10);

        // She leaves the guild, and the plunder ends at 22:00.
        ada.RemoveFromGuild(ada);
        scenario.AdvanceClockTo(23);
        ada.Wait(1);

        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        var halconMail = Assert.Single(mails, mail => mail.Heading == "text_key_mail_plunder_spoils");
        Assert.Equal(KQ_ResourceType.fire_halcon, halconMail.Resource);
        Assert.Equal(10, halconMail.Count);
    }

    private void CreateGuildWithMaster() =>
        scenario.InService(service =>
        {
            long master = Veterans.CreatePlayer(service, "Bo", level: 10, device: "bo").Account;
            Guilds.JoinOrCreate(service, master, GuildName);
        });

    /// <summary>Makes the service remember halcons that the player has earned as a fighter of the guild.</summary>
    private void AddUnpaidHalcons(Player player, int amount)
    {
        long account = player.Account.a_lSerialNO;
        int guild = player.GuildId;
        scenario.InService(service =>
        {
            PlunderFighters.Register(service, account, guild);
            service.Db.Execute(
                $"UPDATE plunder_fighter SET owed_type = {KQ_ResourceType.fire_halcon}, owed = {amount}"
            );
        });
    }
}
