namespace P6NetLib;

/// <summary>The reason why a session has ended.</summary>
public enum SOCK_ERROR
{
    NONE,
    CONNECT,
    WAITFORMESSAGE,
    RECEIVE,
    HOST_CLOSED,
    SEND,
    SENDCOMPLETE,
    SELF,
    TIMEOUT,
    DECRYPT,
    INVALIDPACKET,
}
