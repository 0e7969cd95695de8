using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Tests that players who return after a while still get what they earned before.</summary>
public sealed class AbsenceTests : RunningService
{
    /// <summary>Mail usually expires after 30 days, but not while the player could not read it.</summary>
    [Theory]
    [InlineData(8)] // The week has ended.
    [InlineData(90)] // The mail would have expired, too.
    public void Unread_mail_and_the_arena_reward_of_the_last_week_wait_for_an_absent_player(int daysAway)
    {
        var ada = LogInWithHero("Ada", level: 30);
        SendMail(ada, "unread");

        // When the week ends, the service sends a mail with a reward for these points.
        InService(() =>
        {
            var arenaStanding = new ArenaStanding(ada.Hero, ada.Account, Points: 500, Wins: 5);
            ArenaStandings.Save(Service.Db, arenaStanding);
        });

        Service.AdvanceClock(TimeSpan.FromDays(daysAway));

        Assert.Contains("unread", MailHeadings(ada));
        Assert.Contains("text_key_mail_arena_reward", MailHeadings(ada));
    }

    /// <summary>
    /// A machine with an empty battery starts with an old date, until the network corrects it. Mail expires after 30
    /// days, but the years that this correction skips must not count.
    /// </summary>
    [Fact]
    public void An_old_date_that_is_corrected_during_play_expires_no_mail()
    {
        var ada = LogIn("Ada");
        SendMail(ada, "sent before");

        // The service starts with a date that lies many years back.
        Service.Setup.Date = new DateTime(2015, 1, 1);
        Service.Restart();
        SendMail(ada, "sent with the old date");

        // The date is corrected while the service is running, and its clock follows.
        Service.Setup.Date = ServiceSetup.TestDate.AddDays(1);
        Service.AdvanceClock(TimeSpan.FromMinutes(1));

        Assert.Equal(ServiceSetup.TestDate.AddDays(1).AddMinutes(1), Service.Now);
        Assert.Contains("sent before", MailHeadings(ada));
        Assert.Contains("sent with the old date", MailHeadings(ada));
    }

    private void SendMail(BarePlayer player, string heading) =>
        InService(() =>
            new Ledger(Service, player.Account, "test").SendMail(new Mail(heading, KQ_ResourceType.gold, 100))
        );

    private List<string> MailHeadings(BarePlayer player) =>
        InService(() => Mailbox.GetMails(Service, player.Account).ConvertAll(mail => mail.Heading));
}
