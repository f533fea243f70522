/*
 * Starts a thread that names itself and blocks its signals before it runs the work.
 */
#include "base/async/threads.h"

#include <pthread.h>
#include <signal.h>

#include <string>

namespace ZoMobile {

std::thread StartThread(const char* name, std::function<void()> work) {
    // Cut here because pthread_setname_np refuses longer names.
    return std::thread([name = std::string(name, 0, 15), work = std::move(work)] {
        pthread_setname_np(pthread_self(), name.c_str());
        sigset_t signals;
        sigfillset(&signals);
        pthread_sigmask(SIG_BLOCK, &signals, nullptr);
        work();
    });
}

}  // namespace ZoMobile
