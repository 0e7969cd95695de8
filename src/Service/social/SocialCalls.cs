namespace Orvane.Service;

/// <summary>Mail, friends and whispers. No call makes friends or whispers yet, so those lists are empty.</summary>
internal static class SocialCalls
{
    [Answers(KQ_API.kq_load_mail)]
    public static Reply LoadMail(WebCall call) =>
        new Reply().Table(Mailbox.Of(call.Service, Account.Of(call).Serial).Select(mail => mail.ToRow()));

    [Answers(KQ_API.kq_beforehand_load_firend)]
    public static Reply LoadFriendNews(WebCall call)
    {
        Account.Of(call);
        return Reply.Bare().Table();
    }

    [Answers(KQ_API.kq_load_chat_group)]
    public static Reply LoadWhisperRooms(WebCall call)
    {
        Account.Of(call, "lAccountNo");
        return Reply.Bare().Table();
    }
}
