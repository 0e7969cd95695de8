using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Tests rewards for players whose game has not reported the end of a plunder battle, for example after a crash.
/// </summary>
public sealed class UnpaidPlunderRewardScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    /// <summary>Halcons are materials for gear. If there is no other member, leaving the guild dissolves it.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Halcons_owed_from_an_interrupted_plunder_are_mailed_even_after_leaving_the_guild(bool hasOtherMember)
    {
        if (hasOtherMember)
            scenario.StartGuildMember("Bo", "Nightjar");
        var ada = scenario.StartGuildMember("Ada", "Nightjar");
        long account = ada.Account.a_lSerialNO;

        // Ada has earned halcons in a battle that is not over.
        scenario.AdvanceTo(18);
        scenario.InService(service =>
        {
            PlunderFighters.Register(service, account, Guild.FindByMember(service, account)!.Id);
            service.Db.Execute($"UPDATE plunder_fighter SET owed_type = {KQ_ResourceType.fire_halcon}, owed = 10");
        });

        // Ada leaves the guild, and the plunder ends at 22:00.
        ada.RemoveFromGuild(ada);
        scenario.AdvanceTo(23);
        ada.Wait(1);

        var mails = scenario.InService(service => Mailbox.GetMails(service, account));
        Assert.Single(mails, mail => mail.Heading == "text_key_mail_plunder_spoils");
    }
}
