/*
 * Binds the connector's pushes and answers to the life of the manager, through a handle that is
 * tested on arrival.
 */
#pragma once

#include "client/alliance/alliance_manager.h"
#include "client/session/server_connector.h"

// For the manager's own files.

namespace morvik {

template <class Message, class Handler>
void AllianceManager::OnPush(Handler handler) {
    _serverConnector->HandleMainServiceMessage<Message>(
        [self = engine::Handle(*this), handler](const Message& message) {
            if (self) handler(message);
        });
}

template <class Response, class Request, class Handler>
void AllianceManager::Ask(const Request& request, Handler handler, OnError onError) {
    const auto onResponse = [self = engine::Handle(*this), handler](const Response& response) {
        if (self) handler(response);
    };
    // The failure callback goes through unwrapped: one that uses the manager must test a handle
    // itself, as FetchAllianceMembers does.
    _serverConnector->SendMainServiceRequest<Response>(request, onResponse, std::move(onError));
}

}  // namespace morvik
