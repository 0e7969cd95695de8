namespace Orvane.Service;

/// <summary>Mail, friends and whispers. No call creates any of them yet, so every account's lists are empty.</summary>
internal static class SocialCalls
{
    [Answers(KQ_API.kq_load_mail)]
    public static Reply LoadMail(WebCall call)
    {
        Account.Of(call);
        return new Reply().Table();
    }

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
